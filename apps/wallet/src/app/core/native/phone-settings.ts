import { registerPlugin } from '@capacitor/core';

/** Our Android plugin: opens the app's own page of the phone's settings, or the one where the user can set a screen lock. */
export const phoneSettings = registerPlugin<{ openApp(): Promise<void>; openSecurity(): Promise<void> }>(
  'PhoneSettings',
);
