import { Component, inject } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { filter } from 'rxjs';
import { pathOf } from '../../../core/platform/app-urls';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { NavigationService } from '../../../core/platform/navigation.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { SettingLegacyComponent } from './setting-legacy.component';
import { SettingNewComponent } from './setting-new.component';

/** The settings, in their legacy look or in the redesigned one. */
@Component({
  selector: 'app-setting',
  imports: [SettingLegacyComponent, SettingNewComponent],
  template: `
    @switch (isRedesigned()) {
      @case (false) {
        <app-setting-legacy />
      }
      @case (true) {
        @defer (on immediate) {
          <app-setting-new />
        }
      }
    }
  `,
})
export class SettingPage {
  protected readonly isRedesigned = toSignal(inject(FeatureFlipService).$isFeatureFlip('newSettingsPage'));

  constructor() {
    const eventLogger = inject(EventLoggerService);
    const path = pathOf(inject(Router).url);
    inject(NavigationService)
      .isShown(path)
      .pipe(filter(Boolean), takeUntilDestroyed())
      .subscribe(() => eventLogger.logScreen('setting', {}));
  }
}
