import { AsyncPipe } from '@angular/common';
import { Component, ViewEncapsulation, inject, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { FadeInDirective, ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/tiles';
import { NavigationService } from '../../../platform/navigation.service';
import { IconComponent, type IconConfig } from '../icon.component';
import { publishHeaderHeight } from './header-height';

export interface ProductHeaderConfig {
  /** The brand's name. */
  title?: string;
  /** The address of its square logo. */
  img?: string;
}

/**
 * The dark header of a passport: the way back, and its brand. The page's heading is the product's name. The header is
 * fixed. An `ion-content` after it is padded by its height; other content finds that in `--header-height`.
 */
@Component({
  selector: 'app-header',
  imports: [AsyncPipe, FadeInDirective, IconComponent, ImageProxyPipe, TranslatePipe],
  template: `
    <header class="header-bar" [class.web]="isWeb()">
      @if (!isWeb()) {
        <button type="button" [attr.aria-label]="'CertificateInfos.back' | translate" (click)="navigation.back()">
          <app-icon [icon]="back" />
        </button>
      }
      <div class="header-title">
        @if (header().title || header().img) {
          <button type="button" (click)="headerClick.emit()">
            @if (header().img ?? '' | imageProxy | async; as logo) {
              <img alt="" [libFadeIn]="logo" />
            }
            <span>{{ header().title }}</span>
          </button>
        }
      </div>
    </header>
  `,
  styleUrl: './header.scss',
  encapsulation: ViewEncapsulation.None, // it pads the content beside it
})
export class HeaderComponent {
  readonly header = input.required<ProductHeaderConfig>();
  /** The web edition has no way back. */
  readonly isWeb = input(false);
  /** A tap on the brand. */
  readonly headerClick = output();

  protected readonly navigation = inject(NavigationService);
  protected readonly back: IconConfig = {
    name: 'icon-chevron-left',
    fontSize: 24,
    fontWeight: 500,
    color: '#ffffff',
    backgroundColor: 'transparent',
  };

  constructor() {
    publishHeaderHeight();
  }
}
