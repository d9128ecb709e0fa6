import { Component, ElementRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { StyleService } from '../services/style.service';
import { setCustomProperties } from './custom-properties';

/** Exposes the modal colours of the style configuration to its content as CSS custom properties. */
@Component({ selector: 'lib-customizable-modal-wrapper', template: '<ng-content />' })
export class CustomizableModalWrapperComponent {
  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    inject(StyleService)
      .customStyle.pipe(takeUntilDestroyed())
      .subscribe(({ fontFamily, modal }) =>
        setCustomProperties(nativeElement, {
          '--modal-font-family': fontFamily,
          '--modal-bg-color': modal?.bgColor,
          '--modal-border-color': modal?.borderColor,
          '--modal-text-color': modal?.textColor,
          '--modal-title-color': modal?.titleColor,
        }),
      );
  }
}
