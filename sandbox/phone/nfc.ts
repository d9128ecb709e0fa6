import type { NativePlugins, Tell } from './plugins.ts';

/** A phone's NFC reader. It reads only after the app has started it. */
export class NfcReader {
  status: 'NFC_OK' | 'NFC_DISABLED' | 'NO_NFC' = 'NFC_OK';
  /** On an iPhone: the reading sheet is open. A tag alone does not close it. */
  isScanning = false;

  readonly plugins: NativePlugins = {
    CapacitorNfc: {
      getStatus: () => ({ status: this.status }),
      startScanning: () => {
        if (this.status !== 'NFC_OK') throw Object.assign(new Error('NFC is not available'), { code: this.status });
        this.isScanning = true;
      },
      stopScanning: () => this.stop(),
    },
  };
  private readonly isIPhone: boolean;
  private readonly tell: Tell;

  constructor(isIPhone: boolean, tell: Tell) {
    this.isIPhone = isIPhone;
    this.tell = tell;
  }

  /** The NDEF message of a tag that is held to the phone. Null if it can't be read, which ends an iPhone's session. */
  async read(ndefMessage: object[] | null): Promise<void> {
    if (!ndefMessage && this.isIPhone) return this.stop();
    await this.tell('CapacitorNfc', 'nfcEvent', { type: 'ndef', tag: { ndefMessage } });
  }

  private async stop(): Promise<void> {
    this.isScanning = false;
    if (this.isIPhone) await this.tell('CapacitorNfc', 'nfcSessionEnd', { reason: 'userCancelled' });
  }
}

/** An NDEF message of one URI record. Its first byte abbreviates the scheme, as a tag writer does. */
export function uriMessage(link: string): object[] {
  const [code, rest] = link.startsWith('https://') ? [4, link.slice('https://'.length)] : [0, link];
  return [{ tnf: 1, type: [0x55], id: [], payload: [code, ...Buffer.from(rest)] }];
}
