import type { NativePlugins } from './plugins.ts';

/** A phone's NFC reader. It reads only after the app has started it. */
export class NfcReader {
  status: 'NFC_OK' | 'NFC_DISABLED' | 'NO_NFC' = 'NFC_OK';
  /** On an iPhone: the reading sheet is open. */
  isScanning = false;

  readonly plugins: NativePlugins = {
    CapacitorNfc: {
      getStatus: () => ({ status: this.status }),
      startScanning: () => {
        if (this.status !== 'NFC_OK') throw Object.assign(new Error('NFC is not available'), { code: this.status });
        this.isScanning = true;
      },
      stopScanning: () => {
        this.isScanning = false;
      },
    },
  };
}

/** An NDEF message of one URI record. Its first byte abbreviates the scheme, as a tag writer does. */
export function uriMessage(link: string): object[] {
  const [code, rest] = link.startsWith('https://') ? [4, link.slice('https://'.length)] : [0, link];
  return [{ tnf: 1, type: [0x55], id: [], payload: [code, ...Buffer.from(rest)] }];
}
