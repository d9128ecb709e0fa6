import type { Phone } from '@zerlin/sandbox/phone';
import { bytesToHex, type Address, type Hex } from 'viem';
import { english, generateMnemonic, mnemonicToAccount } from 'viem/accounts';

/** A wallet that is in use. */
export interface Owner {
  phrase: string;
  address: Address;
  pin?: string;
}

/** Makes a wallet, which can be given certificates before the app starts. */
export function newOwner(pin?: string): Owner {
  const phrase = generateMnemonic(english);
  return { phrase, address: mnemonicToAccount(phrase).address, pin };
}

/** With it, a journey acts as the owner on another phone. */
export const keyOf = ({ phrase }: Owner): Hex => bytesToHex(mnemonicToAccount(phrase).getHdKey().privateKey!);

/** What a device holds when the app starts there. */
export interface DeviceContent {
  /**
   * The wallet of a phone; a browser can't be given one. Its user has seen the tour and written down the words, so that
   * no dialog covers a list. See `noBackup`.
   */
  owner?: Owner;
  /** The feature flips that are on. */
  flips?: readonly string[];
  /** The native store of a phone. Its values are JSON. */
  preferences?: Record<string, string>;
  /** The page's local storage. */
  storage?: Record<string, string>;
}

/** For an owner who has no backup. The reminder then covers a list of certificates. */
export const noBackup = { preferences: { hasBackupStatusKey: '[]' } };

export async function fill(
  { memory, page }: Phone,
  { owner, flips, preferences = {}, storage = {} }: DeviceContent,
): Promise<void> {
  if (owner) {
    const { address, phrase, pin } = owner;
    const secrets = { mnemonic: phrase, onBoardingStatus: 'true', ...(pin && { pinCode: pin }) };
    for (const [name, secret] of Object.entries(secrets)) memory.secrets.set(`ZerlinKeyStore_${name}`, secret);
    memory.preferences.set('walletAddress', JSON.stringify(address)); // without it, this would be a first start
    const backup = { address, type: 'manual', date: Date.now(), isBackedUp: true };
    memory.preferences.set('hasBackupStatusKey', JSON.stringify([backup]));
  }
  for (const [name, value] of Object.entries(preferences)) memory.preferences.set(name, value);
  if (flips) {
    const featureFlips = JSON.stringify(flips.map((name) => ({ name, activated: true })));
    memory.preferences.set('featureFlips', featureFlips);
    storage = { ...storage, featureFlips }; // where a browser keeps them
  }
  await page.addInitScript((storage) => {
    if (self !== top || sessionStorage['isFilled']) return; // a restart keeps what the app has changed
    Object.assign(localStorage, storage);
    sessionStorage['isFilled'] = true;
  }, storage);
}
