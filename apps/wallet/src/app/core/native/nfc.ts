import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { CapacitorNfc } from '@capgo/capacitor-nfc';

/** The phone's NFC reader. A browser has none. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneNfcReader() : new NoNfcReader()),
})
export abstract class NfcReader {
  /**
   * Calls `onTag` for every tag from now on, with the payload of its first record if it has one, and `onNoTag` when an
   * iPhone's reading sheet closes without one.
   */
  abstract listen(onTag: (payload?: readonly number[]) => void, onNoTag: () => void): void;
  /** False when NFC is absent or switched off. Never rejects. */
  abstract isEnabled(): Promise<boolean>;
  /** Opens the iPhone's reading sheet, which closes after one tag. */
  abstract beginSession(): Promise<void>;
}

class PhoneNfcReader extends NfcReader {
  /** Whether the iPhone's sheet has read a tag since it was opened. */
  private hasRead = false;

  listen(onTag: (payload?: readonly number[]) => void, onNoTag: () => void): void {
    const isAndroid = Capacitor.getPlatform() === 'android';
    void CapacitorNfc.addListener('nfcEvent', ({ tag }) => {
      this.hasRead = true;
      if (!isAndroid) void CapacitorNfc.stopScanning(); // the sheet would cover the page for a minute
      onTag(tag?.ndefMessage?.[0]?.payload);
    });
    void CapacitorNfc.addListener('nfcSessionEnd', () => {
      if (!this.hasRead) onNoTag();
    });
    if (!isAndroid) return;
    // Android reads without a sheet once it is started. The start fails while NFC is off, so repeat it at each switch.
    const start = (): void => void CapacitorNfc.startScanning().catch(() => undefined);
    void CapacitorNfc.addListener('nfcStateChange', start);
    start();
  }

  isEnabled(): Promise<boolean> {
    return CapacitorNfc.getStatus().then(
      ({ status }) => status === 'NFC_OK',
      () => false,
    );
  }

  beginSession(): Promise<void> {
    this.hasRead = false;
    return CapacitorNfc.startScanning();
  }
}

class NoNfcReader extends NfcReader {
  listen(): void {
    // No tag ever comes.
  }

  async isEnabled(): Promise<boolean> {
    return false;
  }

  async beginSession(): Promise<void> {
    throw new Error('A browser has no NFC reader');
  }
}
