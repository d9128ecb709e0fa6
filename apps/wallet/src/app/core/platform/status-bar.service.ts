import { Injectable, inject } from '@angular/core';
import { ResolveEnd, Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { filter } from 'rxjs';
import { NativeStatusBar, type StatusBarLook } from '../native/status-bar';

const looks = {
  transparentBackground: { text: 'light' },
  blackBackground: { text: 'light', background: '#000000' },
  blackText: { text: 'dark', background: '#ffffff' },
} satisfies Record<string, StatusBarLook>;

export type StatusBarStyle = keyof typeof looks;

/** Pages whose bar is not dark on white, by a substring of their URL. The last match wins. */
const specificRoutes: readonly [string, StatusBarStyle][] = [
  ['/tab/scan', 'blackBackground'],
  ['/tab/scan-full-page', 'blackBackground'],
  ['/tab/scan-zozid', 'blackBackground'],
  ['/tab/brand-list/product-detail', 'transparentBackground'],
  ['/brand-page', 'blackBackground'],
  ['/tab/brand-list/pending/', 'blackBackground'],
];

/** Gives the status bar the look that each page needs. On Android it is always black. */
@Injectable({ providedIn: 'root' })
export class StatusBarService {
  private readonly router = inject(Router);
  private readonly platform = inject(Platform);
  private readonly bar = inject(NativeStatusBar);
  private isAndroid = false;

  init(): void {
    this.isAndroid = this.platform.is('android');
    this.router.events.pipe(filter((event) => event instanceof ResolveEnd)).subscribe(({ url }) => {
      if (this.isAndroid) this.bar.show(looks.blackBackground);
      else this.changeStatusBar(specificRoutes.findLast(([part]) => url.includes(part))?.[1]);
    });
  }

  changeStatusBar(style: StatusBarStyle = 'blackText'): void {
    if (!this.isAndroid) this.bar.show(looks[style]);
  }
}
