import { Injectable, inject } from '@angular/core';
import { markerKeys, secureKeys } from '../../../config/storage-keys';
import { NativeStorage } from '../native/native-storage';
import { SecureStorage } from '../native/secure-storage';

/** The two stores of the phone: one for JSON values, one for secrets. */
@Injectable({ providedIn: 'root' })
export class StorageService {
  readonly nativeStorage = inject(NativeStorage);
  readonly secureStorage = inject(SecureStorage);

  /** Leaves the secrets, which in a browser lie in the same `localStorage`, and the markers that protect them. */
  async clearNativeStorage(): Promise<void> {
    const kept = [...secureKeys, ...markerKeys];
    const keys = (await this.nativeStorage.keys()).filter((key) => !kept.includes(key));
    await Promise.all(keys.map((key) => this.nativeStorage.removeItem(key)));
  }
}
