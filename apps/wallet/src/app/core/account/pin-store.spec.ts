import { TestBed } from '@angular/core/testing';
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { KillableStores, settled, type Run } from '../../../../test/killable-stores';
import { phrase } from '../../../../test/wallets';
import { SecureStorage } from '../native/secure-storage';
import { loadPhraseCheck } from './phrase-check';
import { PinStore } from './pin-store';
import { SecretStore } from './secret-store';
import { RefusedWriteError, UnreadableStoreError } from './store-errors';

let phone: KillableStores;
let pin: PinStore;

async function start(run: Run = {}): Promise<void> {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({ providers: phone.start(run) });
  pin = TestBed.inject(PinStore);
  await TestBed.inject(SecretStore).open();
}

beforeAll(loadPhraseCheck); // the fake clock would outrun its download

beforeEach(() => {
  vi.useFakeTimers();
  phone = new KillableStores('iphone');
  phone.secrets.set('mnemonic', phrase);
  return () => vi.useRealTimers();
});

/** The PIN, 'none', or 'unreadable'. */
const found = (): Promise<string> =>
  settled(
    pin.read().then(
      (stored) => stored ?? 'none',
      (error: unknown) => (error instanceof UnreadableStoreError ? 'unreadable' : String(error)),
    ),
  );

const isPin = (key: string): boolean => key === 'pinCode';
const nextStarts: [string, Run][] = [
  ['answers', {}],
  ['is slow', { delay: 3000 }],
  ['hides everything', { hides: () => true }],
  ['hides the PIN', { hides: isPin }],
  ['is locked', { isLocked: () => true }],
];

describe.each(nextStarts)('When the app is killed at any write, and the keystore then %s,', (_, nextStart) => {
  it.each([
    ['a change leaves the old PIN or the new one', '0123', ['0123', '4567']],
    ['the first PIN is set or not', undefined, ['none', '4567']],
  ])('%s', async (_name, former, possible) => {
    for (let writes = 0, isKilled = true; isKilled; writes++) {
      phone = new KillableStores('iphone');
      phone.secrets.set('mnemonic', phrase);
      await start();
      if (former) await settled(pin.replace(former));
      await start({ writes });
      const done = pin.replace('4567').then(() => false);
      isKilled = await settled(Promise.race([done, phone.killed.then(() => true)]));

      await start(nextStart);
      const first = await found();
      if (!isKilled) expect([first, writes]).not.toEqual(['0123', writes]);
      if (former) expect([first, writes]).not.toEqual(['none', writes]);

      await start();
      const then = await found();
      expect(isKilled ? possible : ['4567']).toContain(then);
      expect(await found()).toBe(then); // also after what was interrupted has been cleaned up
    }
  });
});

it('lets nobody choose a PIN on an iPhone that had one, though the app was killed during a change and installed anew', async () => {
  phone.secrets.set('formerPinCode', '0123');
  await start();
  expect(await found()).toBe('unreadable');
});

it('leaves no copy of the old PIN, and none opens the wallet beside the new one', async () => {
  await start();
  await settled(pin.replace('0123'));
  await start({ drops: (key) => key === 'formerPinCode' && phone.secrets.get('pinCode') === '4567' });
  await settled(pin.replace('4567'));
  expect(phone.secrets.get('formerPinCode')).toBe('0123'); // its removal was dropped

  await start({ hides: isPin });
  expect(await found()).toBe('unreadable');

  await start();
  await settled(pin.replace('8901'));
  expect([...phone.secrets.keys()]).toEqual(['mnemonic', 'pinCode']);
});

describe.each([undefined, '0123'])('When the PIN was %s, and a new one', (former) => {
  /** Plays a keystore that takes its time for the next write. */
  async function delayWrite(time: number): Promise<void> {
    const keystore = await TestBed.inject(SecureStorage).create('');
    const write = keystore.set;
    vi.spyOn(keystore, 'set').mockImplementation(async (key, text) => {
      if (text === '4567') await new Promise((resolve) => setTimeout(resolve, time));
      return write(key, text);
    });
  }

  it.each<[string, Run, number, string | undefined]>([
    ['is dropped, that fails', { drops: isPin }, 0, former],
    ['is written after 13 s, that succeeds', {}, 13_000, '4567'],
    ['is written after a minute, that fails, and the late PIN goes', {}, 60_000, former],
  ])('%s', async (_, run, time, expected) => {
    await start();
    if (former) await settled(pin.replace(former));
    await start(run);
    await delayWrite(time);
    const error = await settled(pin.replace('4567').catch((error: unknown) => error));
    expect(error instanceof RefusedWriteError).toBe(expected !== '4567');

    await vi.advanceTimersByTimeAsync(60_000);
    await start();
    expect(await found()).toBe(expected ?? 'none');
  });
});

it('is replaced without being readable only for its owner', async () => {
  await start();
  await settled(pin.replace('0123'));
  phone.secrets.delete('pinCode');
  await start();

  await expect(settled(pin.replace('4567'))).rejects.toThrow(UnreadableStoreError);
  expect(await found()).toBe('unreadable');
  await settled(pin.replace('4567', true));
  expect(await found()).toBe('4567');
});
