import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';

/** The push service, by which the brands' notices reach the phone while the app is closed. A browser gets none. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhonePushNotices() : new BrowserPushNotices()),
})
export abstract class PushNotices {
  /** Registers the phone, and asks the user whether it may show notices. */
  abstract start(keys: { androidAPIKey: string; iOSAPIKey: string }): Promise<void>;
  /** Notices are addressed to a wallet. */
  abstract setUser(walletAddress: string): Promise<void>;
}

interface PushNoticesPlugin {
  start(options: { apiKey: string }): Promise<void>;
  setUser(options: { id: string }): Promise<void>;
}

const plugin = registerPlugin<PushNoticesPlugin>('PushNotices');

class PhonePushNotices extends PushNotices {
  start({ androidAPIKey, iOSAPIKey }: { androidAPIKey: string; iOSAPIKey: string }): Promise<void> {
    return plugin.start({ apiKey: Capacitor.getPlatform() === 'ios' ? iOSAPIKey : androidAPIKey });
  }

  setUser(walletAddress: string): Promise<void> {
    return plugin.setUser({ id: walletAddress });
  }
}

class BrowserPushNotices extends PushNotices {
  async start(): Promise<void> {
    // There is nothing to register.
  }

  async setUser(): Promise<void> {
    // There is nothing to register.
  }
}
