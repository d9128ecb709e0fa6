// eslint-disable-next-line @typescript-eslint/triple-slash-reference -- hosts compile this source, and need the types too
/// <reference path="./jazzicon.d.ts" />
import { Component, ElementRef, afterNextRender, inject, input, numberAttribute } from '@angular/core';

/** A picture that is always the same for the same address. It is drawn once. */
@Component({
  selector: 'angular-jazzicon',
  host: { 'aria-hidden': 'true', '[style.width.px]': 'size()', '[style.height.px]': 'size()' },
  template: '',
  styles: ':host { display: inline-flex; }',
})
export class JazziconComponent {
  /** An address, of which the first eight digits count, or a number. */
  readonly seed = input<string | number>();
  /** The diameter in pixels. */
  readonly size = input(100, { transform: numberAttribute });

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    afterNextRender(() => void this.draw(this.seed(), this.size()));
  }

  private async draw(seed: string | number = 0, size: number): Promise<void> {
    const { default: jazzicon } = await import('@metamask/jazzicon');
    this.host.append(jazzicon(size, typeof seed === 'number' ? seed : parseInt(seed.slice(2, 10), 16) || 0));
  }
}
