import { Component, ElementRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { StyleService } from '../services/style.service';
import { setCustomProperties } from './custom-properties';

/** Exposes the library's theme to its content as CSS custom properties. */
@Component({ selector: 'lib-custom-theme-wrapper', template: '<ng-content />' })
export class CustomThemeWrapperComponent {
  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    inject(StyleService)
      .libraryCustomTheme.pipe(takeUntilDestroyed())
      .subscribe(({ fonts, colors }) =>
        setCustomProperties(nativeElement, {
          '--zerlin-font-text': fonts.text,
          '--zerlin-font-title': fonts.title,
          '--zerlin-color-primary': colors.primary,
          '--zerlin-color-secondary': colors.secondary,
          '--zerlin-color-action': colors.action,
        }),
      );
  }
}
