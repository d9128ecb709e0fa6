import { Injectable } from '@angular/core';
import { AppLauncher } from '@capacitor/app-launcher';
import { Capacitor } from '@capacitor/core';

export interface AppNames {
  iosScheme: string;
  androidPackage: string;
}

/** Opens other apps of the phone, including its browser. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneOtherApps() : new BrowserOtherApps()),
})
export abstract class OtherApps {
  /** Opens an address in the app that is registered for its scheme, and rejects if there is none. */
  abstract open(url: string): Promise<void>;
  abstract isInstalled(app: AppNames): Promise<boolean>;
}

class PhoneOtherApps extends OtherApps {
  async open(url: string): Promise<void> {
    const { completed } = await AppLauncher.openUrl({ url });
    if (!completed) throw new Error('No app opens the address');
  }

  async isInstalled({ iosScheme, androidPackage }: AppNames): Promise<boolean> {
    const url = Capacitor.getPlatform() === 'ios' ? iosScheme : androidPackage;
    return (await AppLauncher.canOpenUrl({ url })).value;
  }
}

class BrowserOtherApps extends OtherApps {
  async open(url: string): Promise<void> {
    window.open(url, '_blank', 'noopener');
  }

  async isInstalled(): Promise<boolean> {
    return false;
  }
}
