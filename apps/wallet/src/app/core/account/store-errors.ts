/** A failure of the secure store. `LostWalletAlert` tells the user what can be done about each kind. */
export abstract class SecureStoreError extends Error {}

/** A secret that should be stored is missing, damaged or can't be decrypted. It must not be overwritten. */
export class UnreadableStoreError extends SecureStoreError {
  constructor(key: string, cause?: unknown) {
    super(`The secure store does not give out the ${key}`, { cause });
    this.name = 'UnreadableStoreError';
  }
}

/** The store did not open, or did not answer in time. That says nothing about what it holds. */
export class UnavailableStoreError extends SecureStoreError {
  constructor(cause: unknown) {
    super('The secure store is not available', { cause });
    this.name = 'UnavailableStoreError';
  }
}

/** A write failed, or was not answered in time. */
export class RefusedWriteError extends SecureStoreError {
  constructor(key: string, cause: unknown) {
    super(`The secure store does not take the ${key}`, { cause });
    this.name = 'RefusedWriteError';
  }
}
