import { Directive, ElementRef, inject } from '@angular/core';

/** Stretches a square picture or video to the full width once it has loaded. */
@Directive({
  selector: '[libImageRatioFullWidth]',
  host: { '(load)': 'stretchIfSquare()', '(loadedmetadata)': 'stretchIfSquare()' },
})
export class ImageRatioFullWidthDirective {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected stretchIfSquare(): void {
    const { offsetWidth, offsetHeight, style } = this.element;
    if (offsetWidth > 0 && offsetWidth === offsetHeight) style.width = '100%';
  }
}
