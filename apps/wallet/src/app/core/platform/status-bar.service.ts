import { DOCUMENT, DestroyRef, Injectable, effect, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, ResolveEnd, Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { filter, fromEvent, merge } from 'rxjs';
import { NativeStatusBar, type StatusBarLook } from '../native/status-bar';
import { NavigationService } from './navigation.service';

const looks = {
  transparentBackground: { text: 'light' },
  blackTextOnPage: { text: 'dark' },
  blackBackground: { text: 'light', background: '#000000' },
  blackText: { text: 'dark', background: '#ffffff' },
} satisfies Record<string, StatusBarLook>;

export type StatusBarStyle = keyof typeof looks;

/** Substrings of the URLs whose page begins with a black bar. The others begin with a white one. */
const blackPages = ['/tab/scan', '/brand-page', '/share-photo', '/myCertificate', '/intro'];

/** Modals that leave the dimmed page visible at the bottom of the screen. */
const cards = '.auto-height:not(.bottom), .modal-loading';

/**
 * Gives the status bar the look that each page or dialog needs. On Android it is always black, and only the keys at the
 * bottom of the screen change.
 */
@Injectable({ providedIn: 'root' })
export class StatusBarService {
  private readonly document = inject(DOCUMENT);
  private readonly router = inject(Router);
  private readonly platform = inject(Platform);
  private readonly bar = inject(NativeStatusBar);
  private isAndroid = false;
  private style: StatusBarStyle = 'blackText';
  private isDarkBelow = false;
  /** The newest is last. */
  private modals: HTMLIonModalElement[] = [];

  init(): void {
    this.isAndroid = this.platform.is('android');
    this.router.events.pipe(filter((event) => event instanceof ResolveEnd)).subscribe(({ url }) => {
      this.changeStatusBar(blackPages.some((part) => url.includes(part)) ? 'blackBackground' : 'blackText');
    });
    merge(fromEvent(this.document, 'ionModalWillPresent'), fromEvent(this.document, 'ionModalWillDismiss')).subscribe(
      ({ type, target }) => {
        this.modals = this.modals.filter((modal) => modal !== target);
        if (type === 'ionModalWillPresent') this.modals.push(target as HTMLIonModalElement);
        this.show();
      },
    );
    this.show(); // a dialog can come before the first page
  }

  /** `isDarkBelow` says that the page is also dark behind Android's keys. */
  changeStatusBar(style: StatusBarStyle = 'blackText', isDarkBelow = false): void {
    this.style = style;
    this.isDarkBelow = isDarkBelow;
    this.show();
  }

  private show(): void {
    const modal = this.modals.findLast(({ isConnected }) => isConnected); // one can go with its page, unclosed
    if (this.isAndroid) {
      const isDark = modal ? modal.showBackdrop && modal.matches(cards) : this.isDarkBelow;
      this.bar.show({ ...looks.blackBackground, keys: isDark ? 'light' : 'dark' });
      return;
    }
    const isWhite = modal?.matches('.modal--full_screen:not(.modal--dark)');
    const isDark = modal?.showBackdrop; // such a modal is dark at the top, or dims the page there
    this.bar.show(looks[isWhite ? 'blackText' : isDark ? 'transparentBackground' : this.style]);
  }
}

/**
 * Gives the status bar the style of the component's page while that is shown. `isDarkBelow` tells whether the page is
 * dark behind Android's keys, too. Both can change meanwhile.
 */
export function statusBarOfPage(style: () => StatusBarStyle, isDarkBelow?: () => boolean): void {
  const statusBar = inject(StatusBarService);
  const segments = inject(ActivatedRoute).snapshot.pathFromRoot.flatMap(({ url }) => url);
  // Each navigation resets the bar, also one to the page that is shown.
  const isShown = toSignal(inject(NavigationService).isShown(`/${segments.join('/')}`), { equal: () => false });
  effect(() => {
    if (isShown()) statusBar.changeStatusBar(style(), isDarkBelow?.());
  });
  // The page may go on without the component, as when its certificate could not be read.
  inject(DestroyRef).onDestroy(() => {
    if (isShown()) statusBar.changeStatusBar();
  });
}
