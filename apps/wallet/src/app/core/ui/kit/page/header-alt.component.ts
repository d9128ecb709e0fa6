import { AsyncPipe } from '@angular/common';
import { Component, ViewEncapsulation, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { FadeInDirective, ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/brand';
import { IconComponent, type IconConfig } from '../icon.component';
import { publishHeaderHeight } from './header-height';

/** A button at the end of the header. */
export interface HeaderActionItem {
  icon: IconConfig;
  /** For screen readers, already translated. */
  label: string;
  action: () => unknown;
}

/**
 * The light header of the lists and the messages. It is fixed. An `ion-content` after it is padded by its height; other
 * content finds that in `--header-height`.
 */
@Component({
  selector: 'app-header-alt',
  imports: [AsyncPipe, FadeInDirective, IconComponent, ImageProxyPipe, TranslatePipe],
  template: `
    <header class="header-bar">
      @if (showBackButton()) {
        <button type="button" [attr.aria-label]="'CertificateInfos.back' | translate" (click)="backButtonClick.emit()">
          <app-icon [icon]="back" />
        </button>
      }
      <h1 class="header-title">
        @if (imageUrl() ?? '' | imageProxy | async; as picture) {
          <img alt="" [libFadeIn]="picture" />
        }
        <span data-e2e="title" [class.for-screen-reader]="isTitleHidden()">{{ title() }}</span>
      </h1>
      @if (actionItem(); as item) {
        <button type="button" class="header-end" [attr.aria-label]="item.label" (click)="item.action()">
          <app-icon [icon]="item.icon" />
        </button>
      }
    </header>
  `,
  styleUrl: './header.scss',
  encapsulation: ViewEncapsulation.None, // it pads the content beside it
})
export class HeaderAltComponent {
  readonly title = input.required<string>();
  /** Leaves the title to screen readers. */
  readonly isTitleHidden = input(false);
  /** The address of a round picture before the title. */
  readonly imageUrl = input<string>();
  readonly showBackButton = input(false);
  readonly actionItem = input<HeaderActionItem>();
  /** The header does not navigate by itself. */
  readonly backButtonClick = output();

  protected readonly back: IconConfig = {
    name: 'icon-chevron-left',
    fontSize: 24,
    fontWeight: 500,
    borderRadius: '12px',
  };

  constructor() {
    publishHeaderHeight();
  }
}
