import { Injectable } from '@angular/core';
import { Capacitor, registerPlugin } from '@capacitor/core';

/**
 * The pictures that an Android phone takes of the screen: screenshots, recordings, and the one in its app switcher. An
 * iPhone lets no app forbid screenshots, and in its switcher the native side always covers the app.
 */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.getPlatform() === 'android' ? new AndroidPictures() : new OtherPictures()),
})
export abstract class ScreenPictures {
  /** Resolves once there are none. They stay forbidden until each `owner` has allowed them again. */
  abstract forbid(owner: object): Promise<void>;
  abstract allow(owner: object): void;
}

/** Our Android plugin. A reload of the page allows pictures again. */
const plugin = registerPlugin<{ forbid(): Promise<void>; allow(): Promise<void> }>('ScreenPictures');

class AndroidPictures extends ScreenPictures {
  private readonly owners = new Set<object>();

  async forbid(owner: object): Promise<void> {
    this.owners.add(owner);
    // An owner must get at the words all the same.
    await plugin.forbid().catch((error: unknown) => console.warn('Pictures of the screen are not forbidden', error));
  }

  allow(owner: object): void {
    if (this.owners.delete(owner) && !this.owners.size) void plugin.allow();
  }
}

class OtherPictures extends ScreenPictures {
  async forbid(): Promise<void> {
    // There is nothing to forbid.
  }

  allow(): void {
    // There is nothing to allow.
  }
}
