import { Injectable } from '@angular/core';
import { SplashScreen } from '@capacitor/splash-screen';

/** The picture that covers the phone app from its launch until the app takes it away. A browser has none. */
@Injectable({ providedIn: 'root' })
export class Splash {
  hide(): Promise<void> {
    return SplashScreen.hide();
  }
}
