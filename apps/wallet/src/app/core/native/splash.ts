import { Injectable } from '@angular/core';
import { SplashScreen } from '@capacitor/splash-screen';

/** The splash screen of the phone app. A browser has none. */
@Injectable({ providedIn: 'root' })
export class Splash {
  private isShown = true;

  async hide(): Promise<void> {
    if (!this.isShown) return;
    this.isShown = false;
    await SplashScreen.hide();
  }
}
