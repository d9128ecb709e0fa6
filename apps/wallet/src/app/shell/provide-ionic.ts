import { DOCUMENT, inject, provideAppInitializer, type EnvironmentProviders, type Provider } from '@angular/core';
import { AngularDelegate, ConfigToken, provideComponentInputBinding } from '@ionic/angular/common';
import { initialize, type IonicConfig } from '@ionic/core/components';

/**
 * Ionic's `provideIonicAngular` without the modal and popover controllers, which would add 20 kB to the first screen.
 * `Dialogs` loads them. Compare the two when Ionic is updated.
 */
export const provideIonic = (
  config: IonicConfig & { useSetInputAPI: boolean },
): (Provider | EnvironmentProviders)[] => [
  { provide: ConfigToken, useValue: config },
  provideAppInitializer(() => {
    inject(DOCUMENT).documentElement.classList.add('ion-ce'); // without it, Ionic's styles hide its elements
    initialize(config);
  }),
  provideComponentInputBinding(),
  AngularDelegate,
];
