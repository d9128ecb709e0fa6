import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { KillableStores, settled, type Run } from '../../../../test/killable-stores';
import { address, otherAddress, otherPhrase, phrase } from '../../../../test/wallets';
import { addressOfPhrase } from './address-of-phrase';
import { loadPhraseCheck } from './phrase-check';
import { PhraseStore } from './phrase-store';
import { SecureStoreError } from './store-errors';
import { UserService } from './user.service';

const thirdPhrase = 'abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon about';

let stores: KillableStores;

function start(run?: Run): UserService {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({ providers: stores.start(run) });
  const user = TestBed.inject(UserService);
  void user.initSecureStorage();
  return user;
}

/** Opens the wallet as a start of the app does, and returns its phrase; undefined if the app is killed. */
async function open(run?: Run, generated = thirdPhrase): Promise<string | undefined> {
  const user = start(run);
  const opening = async (): Promise<string> => {
    const store = TestBed.inject(PhraseStore);
    await store.createIfAbsent(() => generated);
    const mnemonic = await firstValueFrom(user.getMnemonic());
    await store.remember(await addressOfPhrase(mnemonic!));
    return mnemonic!;
  };
  return settled(Promise.race([opening(), stores.killed.then(() => undefined)]));
}

// What is imported lazily must load while the clock is real.
beforeAll(() => Promise.all([addressOfPhrase(phrase), loadPhraseCheck()]), 30_000);
beforeEach(() => {
  vi.useFakeTimers();
  return () => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  };
});

const nextStarts: [string, Run][] = [
  ['works', {}],
  ['is slow', { delay: 700 }],
  ['hides the phrase for a second', { hides: (key, time) => key === 'mnemonic' && time < 1000 }],
  ['can’t decrypt the phrase for a second', { fails: (key, time) => key === 'mnemonic' && time < 1000 }],
  ['hides everything for a second', { hides: (_, time) => time < 1000 }],
  ['takes no writes', { drops: () => true }],
  ['is locked for a second', { isLocked: (time) => time < 1000 }],
];

const legacyRecord = JSON.stringify({ signingKey: { mnemonic: phrase } });

/**
 * Imports `otherPhrase` in place of `phrase`, and is killed one write later each time until it gets through. Yields
 * whether the user is told of a success or a failure, or nothing.
 */
async function* killedImports(
  device: 'iphone' | 'android',
  secrets: Record<string, string>,
  run?: Run,
): AsyncGenerator<boolean | undefined> {
  for (let writes = 0, isDone: boolean | undefined; isDone === undefined; writes++) {
    stores = new KillableStores(device);
    for (const [key, text] of Object.entries(secrets)) stores.secrets.set(key, text);
    for (const key of [`${address}/1`, `${otherAddress}/1`]) stores.preferences.set(key, '"A certificate"');
    stores.preferences.set('walletAddress', JSON.stringify(address));
    const importing = firstValueFrom(start({ ...run, writes }).setMnemonic(otherPhrase)).catch(() => false);
    isDone = await settled(Promise.race([importing, stores.killed.then(() => undefined)]));
    yield isDone;
  }
}

describe.each(['iphone', 'android'] as const)('When the app is killed at any write on an %s', (device) => {
  describe.each<[string, Record<string, string>]>([
    ['', { mnemonic: phrase }],
    [' of the first version', { mnemonic: phrase, encryptedKey: legacyRecord }],
  ])('of an import over a phrase%s', (_, secrets) => {
    it.each(nextStarts)('the old or the new wallet opens, though the keystore then %s', async (_, run) => {
      for await (const isDone of killedImports(device, secrets)) {
        const opened = await open(run).catch((error: unknown) => error);
        if (!(opened instanceof SecureStoreError)) expect([phrase, otherPhrase]).toContain(opened);

        const kept = await open();
        expect(isDone ? [otherPhrase] : [phrase, otherPhrase]).toContain(kept);
        const mark = kept === phrase ? address : otherAddress;
        expect(stores.preferences.get('walletAddress')).toBe(JSON.stringify(mark));
      }
    });

    it.each<[string, Run]>([
      ['loses the copy of the old phrase', { drops: (key) => key === 'formerMnemonic' }],
      ['loses the new phrase', { drops: (key) => key === 'mnemonic' }],
      ['hides everything after a second', { delay: 100, hides: (_, time) => time > 1000 }],
    ])('the next start agrees with what the user was told, though the keystore %s', async (_, run) => {
      for await (const isDone of killedImports(device, secrets, run)) {
        const kept = await open();
        const told = isDone ? [otherPhrase] : [phrase];
        expect(isDone === undefined ? [phrase, otherPhrase] : told).toContain(kept);
      }
    });

    it('nothing is left of a wallet that was replaced', async () => {
      expect.hasAssertions();
      for await (const isDone of killedImports(device, secrets)) {
        const isReplaced = (await open()) === otherPhrase;
        if (!isDone && !isReplaced) continue;
        expect([...stores.preferences.keys()].sort()).toEqual([`${otherAddress}/1`, 'walletAddress']);
      }
    });
  });

  describe.each<[string, Record<string, string>]>([
    ['', {}],
    [' after an update of the first version', { encryptedKey: legacyRecord }],
  ])('of its first start%s', (_, secrets) => {
    it.each(nextStarts)('an announced wallet stays, though the keystore then %s', async (_, run) => {
      for (let writes = 0, opened: string | undefined; !opened; writes++) {
        stores = new KillableStores(device);
        for (const [key, text] of Object.entries(secrets)) stores.secrets.set(key, text);
        opened = await open({ writes }, phrase);
        const isAnnounced = stores.preferences.has('walletAddress');
        if (opened) stores.preferences.delete('walletAddress'); // it was never written to a full disk

        await open(run, otherPhrase).catch((error: unknown) => expect(error).toBeInstanceOf(SecureStoreError));

        const kept = await open();
        if (isAnnounced) expect(kept).toBe(phrase);
      }
    });
  });
});
