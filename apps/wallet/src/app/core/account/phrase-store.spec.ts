import { TestBed } from '@angular/core/testing';
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { Keystore } from '../../../../test/keystore';
import { settled } from '../../../../test/killable-stores';
import { address, otherPhrase, phrase } from '../../../../test/wallets';
import { AbsentKeyError } from '../native/absent-key';
import { addressOfPhrase } from './address-of-phrase';
import { loadPhraseCheck } from './phrase-check';
import { PhraseStore } from './phrase-store';
import { PinStore } from './pin-store';
import { SecretStore, keystoreTimeout } from './secret-store';
import { RefusedWriteError, UnreadableStoreError } from './store-errors';

const legacy = (mnemonic: string) => ({ encryptedKey: JSON.stringify({ signingKey: { mnemonic } }) });
const thirdPhrase = 'abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon about';
const damaged = phrase.slice(0, 40);

let keystore: Keystore;
let store: PhraseStore;

/** Starts the app on a phone with these secrets and this recorded address. */
async function start(secrets: Record<string, string>, marker?: string): Promise<void> {
  keystore = new Keystore();
  for (const [key, text] of Object.entries(secrets)) keystore.texts.set(key, text);
  localStorage.clear();
  if (marker) localStorage.setItem('walletAddress', JSON.stringify(marker));
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({ providers: [keystore.provider] });
  store = TestBed.inject(PhraseStore);
  await TestBed.inject(SecretStore).open();
}

/** The keystore answers "absent" for the phrase, whatever it holds. */
function hidePhrase(isHidden: () => boolean): void {
  const get = keystore.get.getMockImplementation()!;
  keystore.get.mockImplementation((key) =>
    key === 'mnemonic' && isHidden() ? Promise.reject(new AbsentKeyError(key)) : get(key),
  );
}

// What is imported lazily must load while the clock is real.
beforeAll(() => Promise.all([addressOfPhrase(phrase), loadPhraseCheck()]), 30_000);
beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

describe.each<[string, Record<string, string>, string?]>([
  ['no recorded address', {}],
  ['an older phrase of the first version', legacy(otherPhrase), address],
  ['an older phrase of the first version, and no recorded address', legacy(otherPhrase)],
  ['the copy of an older phrase', { formerMnemonic: otherPhrase }, address],
])('A phrase with %s', (_, others, marker) => {
  it.each<[string, () => () => boolean]>([
    [
      'once',
      (reads = 0) =>
        () =>
          ++reads === 1,
    ],
    [
      'for a moment',
      (end = Date.now() + 200) =>
        () =>
          Date.now() < end,
    ],
  ])('is kept and used when the keystore hides it %s', async (_, hiding) => {
    await start({ mnemonic: phrase, ...others }, marker);
    hidePhrase(hiding());

    await settled(store.createIfAbsent(() => otherPhrase));

    expect(await settled(store.read())).toBe(phrase);
    expect(keystore.set).not.toHaveBeenCalled();
  });
});

it.each([
  ['the phrase', { mnemonic: phrase }],
  ['a phrase newer than that of the first version', { mnemonic: phrase, ...legacy(otherPhrase) }],
  ['the phrase of the first version', legacy(phrase)],
])('Without a recorded address, nothing is written over %s while the keystore hides it', async (_, secrets) => {
  await start(secrets);
  let isHidden = true;
  const get = keystore.get.getMockImplementation()!;
  keystore.get.mockImplementation((key) =>
    isHidden && keystore.texts.get(key)?.includes(phrase) ? Promise.reject(new AbsentKeyError(key)) : get(key),
  );
  const set = keystore.set.getMockImplementation()!;
  keystore.set.mockImplementation((key, text) => {
    isHidden = false; // the keystore recovers at the worst moment
    return set(key, text);
  });

  await settled(store.createIfAbsent(() => thirdPhrase)).catch(() => undefined);
  isHidden = false;

  expect(await settled(store.read())).toBe(phrase);
});

it('A phrase that was read in this run is not replaced, however long the keystore hides it', async () => {
  await start({ mnemonic: phrase, ...legacy(otherPhrase) });
  await settled(store.read());
  hidePhrase(() => true);

  await expect(settled(store.createIfAbsent(() => otherPhrase))).rejects.toThrow(UnreadableStoreError);
  expect(keystore.set).not.toHaveBeenCalled();
});

describe('Another stored phrase', () => {
  it.each([legacy(otherPhrase), { formerMnemonic: otherPhrase }])(
    'of another wallet does not stand in for one that stays hidden: %j',
    async (others) => {
      await start({ mnemonic: phrase, ...others }, address);
      hidePhrase(() => true);

      await expect(settled(store.createIfAbsent(() => otherPhrase))).rejects.toThrow(UnreadableStoreError);
      expect(keystore.set).not.toHaveBeenCalled();
    },
  );

  it.each<Record<string, string>>([
    legacy(phrase),
    { formerMnemonic: phrase },
    { mnemonic: damaged, ...legacy(phrase) },
    { mnemonic: damaged, formerMnemonic: phrase },
  ])('of the recorded wallet stands in for a missing or damaged one: %j', async (secrets) => {
    await start(secrets, address);

    expect(await settled(store.read())).toBe(phrase);
  });

  it('of the recorded wallet stands in for one that can’t be decrypted', async () => {
    await start({ mnemonic: phrase, ...legacy(phrase) }, address);
    const get = keystore.get.getMockImplementation()!;
    keystore.get.mockImplementation((key) => (key === 'mnemonic' ? Promise.reject(new Error('osError')) : get(key)));
    expect(await settled(store.read())).toBe(phrase);

    localStorage.removeItem('walletAddress'); // it could now be the phrase of a replaced wallet
    await expect(settled(store.read())).rejects.toThrow(UnreadableStoreError);
  });
});

it.each([{ mnemonic: damaged }, legacy(damaged), { mnemonic: damaged, ...legacy(otherPhrase) }])(
  'A damaged phrase is neither used nor overwritten: %j',
  async (secrets) => {
    await start(secrets);

    await expect(settled(store.createIfAbsent(() => otherPhrase))).rejects.toThrow(UnreadableStoreError);
    expect(keystore.set).not.toHaveBeenCalled();
  },
);

it('A first write that is answered too late does not replace the phrase of the next try', async () => {
  await start({});
  const generate = vi.fn().mockReturnValueOnce(phrase).mockReturnValue(otherPhrase);
  keystore.set.mockReturnValueOnce(new Promise(() => undefined));

  await expect(settled(store.createIfAbsent(generate))).rejects.toThrow(RefusedWriteError);
  await settled(store.createIfAbsent(generate));

  expect(keystore.set.mock.calls).toEqual([
    ['mnemonic', phrase],
    ['mnemonic', phrase],
  ]);
});

it('A phone that needs 17 seconds for each secret gives out the phrase and the PIN', async () => {
  await start({ mnemonic: phrase, pinCode: '4711' }, address);
  const get = keystore.get.getMockImplementation()!;
  let last: Promise<unknown> = Promise.resolve();
  keystore.get.mockImplementation(async (key) => {
    await (last = last.then(() => new Promise((late) => setTimeout(late, 17_000)))); // one after the other
    return get(key);
  });

  expect(await settled(Promise.all([store.read(), TestBed.inject(PinStore).read()]))).toEqual([phrase, '4711']);
});

it.each(['succeeds', 'fails'])('An import that timed out is undone when its write %s later', async (outcome) => {
  await start({ mnemonic: phrase }, address);
  keystore.set.mockImplementation(async (key, text) => {
    if (text === otherPhrase) await new Promise((late) => setTimeout(late, keystoreTimeout + 5000));
    if (text === otherPhrase && outcome === 'fails') throw new Error('refused');
    keystore.texts.set(key, text);
  });

  await expect(settled(store.replace(otherPhrase))).rejects.toThrow(RefusedWriteError);
  await vi.advanceTimersByTimeAsync(60_000);

  expect(keystore.texts.get('mnemonic')).toBe(phrase);
  expect(keystore.set.mock.calls.filter(([, text]) => text === otherPhrase)).toHaveLength(1);
});

describe('A wallet whose phrase the keystore has lost', () => {
  beforeEach(() => start({}, address));

  it('is restored by the same phrase', async () => {
    await settled(store.replace(phrase));

    expect(await settled(store.read())).toBe(phrase);
  });

  it('is not replaced by another', async () => {
    await expect(settled(store.replace(otherPhrase))).rejects.toThrow(UnreadableStoreError);
    expect(keystore.set).not.toHaveBeenCalled();
  });
});
