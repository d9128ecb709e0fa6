import type { NativePlugins } from './plugins.ts';

/**
 * The permissions that an iPhone asks its user for at the start. It shows a question only while the app is active, which
 * it no longer is behind another question. `phone.activate()` answers that one.
 */
export class PermissionQuestions {
  isAppActive = true;
  private tracking = 'Not Determined';

  readonly plugins: NativePlugins = {
    AdvertisingId: {
      requestTracking: () => {
        if (this.isAppActive) this.tracking = 'Authorized';
        return { value: this.tracking };
      },
      getAdvertisingId: () => ({ id: '5f5f5f5f-5f5f-5f5f-5f5f-5f5f5f5f5f5f', status: this.tracking }),
    },
    PushNotices: {
      start: () => {
        this.isAppActive = false;
      },
      setUser: () => undefined,
    },
  };
}
