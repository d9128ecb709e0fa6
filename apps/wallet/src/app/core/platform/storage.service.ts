import { Injectable, inject } from '@angular/core';
import { NativeStorage } from '../native/native-storage';
import { SecureStorage } from '../native/secure-storage';

/** The two stores of the phone: one for JSON values, one for secrets. */
@Injectable({ providedIn: 'root' })
export class StorageService {
  readonly nativeStorage = inject(NativeStorage);
  readonly secureStorage = inject(SecureStorage);

  clearNativeStorage(): Promise<void> {
    return this.nativeStorage.clear();
  }
}
