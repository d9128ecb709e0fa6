import { Injectable, inject } from '@angular/core';
import { AdvertisingId } from '@capacitor-community/advertising-id';
import { Capacitor } from '@capacitor/core';
import { concatMap, first, firstValueFrom, merge, of } from 'rxjs';
import { AppResume } from './app-resume';

/** What the user answered when iOS asked whether the app may track them. */
export const IOSTrackingPermission = {
  TRACKING_PERMISSION_NOT_DETERMINED: 0,
  TRACKING_PERMISSION_RESTRICTED: 1,
  TRACKING_PERMISSION_DENIED: 2,
  TRACKING_PERMISSION_AUTHORIZED: 3,
} as const;
export type IOSTrackingPermission = (typeof IOSTrackingPermission)[keyof typeof IOSTrackingPermission];

/** The phone's advertising id, and the user's permission to use it. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneAdvertising() : new BrowserAdvertising()),
})
export abstract class Advertising {
  /** Shows the tracking prompt of iOS, which appears once per installation. Resolves once the user has answered it. */
  abstract requestPermission(): Promise<IOSTrackingPermission>;
  abstract id(): Promise<string>;
}

class PhoneAdvertising extends Advertising {
  private readonly $active = inject(AppResume).$active;

  requestPermission(): Promise<IOSTrackingPermission> {
    // While the app is inactive, as it is also behind another question, iOS shows no prompt: it answers "not determined".
    const $answer = merge(this.$active, of(undefined)).pipe(
      concatMap(() => this.askOnce()),
      first((answer) => answer !== IOSTrackingPermission.TRACKING_PERMISSION_NOT_DETERMINED),
    );
    return firstValueFrom($answer);
  }

  private async askOnce(): Promise<IOSTrackingPermission> {
    const { value } = await AdvertisingId.requestTracking();
    return {
      'Not Determined': IOSTrackingPermission.TRACKING_PERMISSION_NOT_DETERMINED,
      Restricted: IOSTrackingPermission.TRACKING_PERMISSION_RESTRICTED,
      Denied: IOSTrackingPermission.TRACKING_PERMISSION_DENIED,
      Authorized: IOSTrackingPermission.TRACKING_PERMISSION_AUTHORIZED,
    }[value];
  }

  async id(): Promise<string> {
    return (await AdvertisingId.getAdvertisingId()).id;
  }
}

class BrowserAdvertising extends Advertising {
  async requestPermission(): Promise<IOSTrackingPermission> {
    return IOSTrackingPermission.TRACKING_PERMISSION_NOT_DETERMINED;
  }

  async id(): Promise<string> {
    return 'IDFA00000000-0000-0000-0000-000000000000';
  }
}
