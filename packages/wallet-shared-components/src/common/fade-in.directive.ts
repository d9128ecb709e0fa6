import { Directive, ElementRef, computed, inject, input, linkedSignal } from '@angular/core';
import { onReconnection } from './reconnections';

/**
 * A picture that fades in once it has loaded. One that fails gives way to `fallback`, or stays invisible, and is loaded
 * again once the device is back online or the user returns.
 */
@Directive({
  selector: 'img[libFadeIn]',
  host: {
    '[attr.src]': 'shown()',
    '[style.opacity]': 'isLoaded() ? null : 0',
    '[style.transition]': "isProvisional() ? 'opacity 0.25s 1.5s' : 'opacity 0.25s'",
    '(load)': 'isLoaded.set(true)',
    '(error)': 'isLoaded.set(false); hasFailed.set(true)',
  },
})
export class FadeInDirective {
  readonly url = input.required<string | null>({ alias: 'libFadeIn' });
  readonly fallback = input<string>();
  /** Another picture may soon take the place of this one, which waits a moment so that it doesn't just flash. */
  readonly isProvisional = input(false);

  protected readonly isLoaded = linkedSignal({ source: this.url, computation: () => false });
  protected readonly hasFailed = linkedSignal({ source: this.url, computation: () => false });
  protected readonly shown = computed(() => (this.hasFailed() && this.fallback()) || this.url());

  constructor() {
    const picture = inject<ElementRef<HTMLImageElement>>(ElementRef).nativeElement;
    onReconnection(() => {
      const url = this.url();
      if (!url || !this.hasFailed()) return;
      this.hasFailed.set(false);
      if (picture.getAttribute('src') !== url) return; // the binding replaces the fallback
      picture.removeAttribute('src'); // or WebKit would not ask for the same address again
      picture.src = url;
    });
  }
}
