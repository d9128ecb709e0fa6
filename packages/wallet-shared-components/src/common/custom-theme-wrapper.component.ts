import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { StyleService } from '../services/style.service';

/** Hands the library's theme to the styles of its content, as custom properties. */
@Component({
  selector: 'lib-custom-theme-wrapper',
  template: '<ng-content />',
  host: {
    '[style.--zerlin-font-text]': 'theme()?.fonts?.text || null',
    '[style.--zerlin-font-title]': 'theme()?.fonts?.title || null',
    '[style.--zerlin-color-primary]': 'theme()?.colors?.primary || null',
    '[style.--zerlin-color-secondary]': 'theme()?.colors?.secondary || null',
    '[style.--zerlin-color-action]': 'theme()?.colors?.action || null',
  },
})
export class CustomThemeWrapperComponent {
  protected readonly theme = toSignal(inject(StyleService).libraryCustomTheme);
}
