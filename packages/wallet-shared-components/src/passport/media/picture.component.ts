import { AsyncPipe } from '@angular/common';
import { Component, input, linkedSignal, output, signal } from '@angular/core';
import { onReconnection } from '../../common/reconnections';
import { ImageProxyPipe } from '../../pipes/pipes';

/**
 * A brand's picture in a box of fixed size. It fades in when loaded. A missing one shows as a sign, and is loaded again
 * once the device is back online or the user returns.
 */
@Component({
  selector: 'lib-picture',
  imports: [AsyncPipe, ImageProxyPipe],
  host: { '[class]': 'state()' },
  template: `
    @if (state() === 'missing') {
      <svg viewBox="0 0 24 24" aria-hidden="true">
        <rect x="3" y="4" width="18" height="16" rx="3" />
        <circle cx="9" cy="10" r="1.5" />
        <path d="m3.5 17.5 5-3.5 3.5 2.5 4.5-4.5 4.5 4" />
      </svg>
    } @else if (url() | imageProxy | async; as source) {
      <img
        #picture
        [attr.loading]="loading()"
        [src]="source"
        alt=""
        [style.--ratio]="ratio()"
        (load)="show(picture)"
        (error)="state.set('missing')"
      />
    }
  `,
  styleUrl: './picture.component.scss',
})
export class PictureComponent {
  readonly url = input.required<string>();
  readonly loading = input<'eager' | 'lazy'>('eager');
  readonly loaded = output<string>();

  protected readonly state = linkedSignal<'loading' | 'loaded' | 'missing'>(() => (this.url() ? 'loading' : 'missing'));
  protected readonly ratio = signal(1);

  constructor() {
    onReconnection(() => {
      if (this.url() && this.state() === 'missing') this.state.set('loading');
    });
  }

  protected show({ naturalWidth, naturalHeight }: HTMLImageElement): void {
    this.ratio.set(naturalWidth / naturalHeight || 1);
    this.state.set('loaded');
    this.loaded.emit(this.url());
  }
}
