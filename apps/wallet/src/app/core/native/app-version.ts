import { Injectable } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { version } from '../../../../package.json';

export interface InstalledVersion {
  version: string;
  /** On Android a number. */
  build: string | number;
}

@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneAppVersion() : new BrowserAppVersion()),
})
export abstract class AppVersion {
  abstract installed(): Promise<InstalledVersion>;
}

class PhoneAppVersion extends AppVersion {
  async installed(): Promise<InstalledVersion> {
    const { version, build } = await App.getInfo();
    return { version, build: Capacitor.getPlatform() === 'android' ? Number(build) : build };
  }
}

class BrowserAppVersion extends AppVersion {
  async installed(): Promise<InstalledVersion> {
    return { version, build: version };
  }
}
