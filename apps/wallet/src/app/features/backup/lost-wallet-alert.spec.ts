import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { FakeDialogs } from '../../../../test/dialogs';
import { KillableStores, settled, type Run } from '../../../../test/killable-stores';
import { address, otherAddress, otherPhrase, phrase } from '../../../../test/wallets';
import { addressOfPhrase } from '../../core/account/address-of-phrase';
import { loadPhraseCheck } from '../../core/account/phrase-check';
import { UserService } from '../../core/account/user.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { IsAuthGuard } from '../unlock/is-auth.guard';
import { BackupService } from './backup.service';
import { LostWalletAlert } from './lost-wallet-alert';

let stores: KillableStores;
let dialogs: FakeDialogs;
let user: UserService;
/** The phrases in iCloud, by the address in the name of their backup. */
let iCloud: Record<string, string>;
/** What the user does at each dialog, by its message. */
let taps: Record<string, () => string | undefined>;
const isAuth = vi.fn<() => Promise<boolean>>();

/** Starts the app on a phone whose settings say that it has this wallet and a PIN. */
async function start(run?: Run): Promise<void> {
  dialogs = new FakeDialogs();
  dialogs.choose.mockImplementation(async ({ message }) => taps[message]?.());
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      ...stores.start(run),
      dialogs.provider,
      { provide: IsAuthGuard, useValue: { isAuth } },
      { provide: WhatPlatformService, useValue: { isIOS: () => true, shouldBeMock: () => false } },
      {
        provide: BackupService,
        useValue: {
          getBackupsId: async () =>
            Object.keys(iCloud).map((owner) => ({ id: `backup-${owner}-5`, date: new Date(5) })),
          open: async ({ id }: { id: string }) => iCloud[id.split('-')[1]!],
        },
      },
    ],
  });
  user = TestBed.inject(UserService);
  await user.initSecureStorage();
}

const readPhrase = (): Promise<string | undefined> => settled(firstValueFrom(user.getMnemonic()));

/** Tells of the failure that the app meets when it opens the wallet. */
async function explainFailure(): Promise<void> {
  const error = await readPhrase().catch((error: unknown) => error);
  await Promise.race([settled(TestBed.inject(LostWalletAlert).explain(error)), stores.killed]);
}

const messages = (): string[] => dialogs.choose.mock.calls.map(([{ message }]) => message);

// What is imported lazily must load while the clock is real.
beforeAll(() => Promise.all([addressOfPhrase(phrase), loadPhraseCheck()]), 30_000);
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  stores = new KillableStores('iphone');
  stores.preferences.set('walletAddress', JSON.stringify(address));
  stores.preferences.set('hasPinCode', 'true');
  isAuth.mockReset().mockResolvedValue(true);
  iCloud = {};
  taps = {};
  return () => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  };
});

const lost = 'Error.walletLost.message';
const backupFound = 'Error.walletLost.inICloud';

it('The alert closes by itself once the phrase can be read, at the latest when the app is resumed', async () => {
  stores.secrets.set('mnemonic', phrase);
  let isHidden = true;
  await start({ hides: () => isHidden });
  const closed = vi.fn();
  dialogs.choose.mockImplementation(async ({ closeOn }) => void (await firstValueFrom(closeOn!)));
  void explainFailure().then(closed);
  await vi.waitFor(() => expect(dialogs.choose).toHaveBeenCalled());
  await vi.advanceTimersByTimeAsync(2000);
  expect(closed).not.toHaveBeenCalled();

  isHidden = false;
  await user.initSecureStorage();
  await vi.advanceTimersByTimeAsync(200);
  expect(closed).toHaveBeenCalled();
});

describe('A wallet that the user gives up', () => {
  let isHidden: boolean;

  /** `beforeRemoval` runs while the user is asked for the last time. */
  async function giveUp(beforeRemoval: () => void): Promise<void> {
    stores.secrets.set('mnemonic', phrase);
    isHidden = true;
    taps = {
      [lost]: () => 'newWallet',
      'Error.walletLost.confirm': () => {
        beforeRemoval();
        taps[lost] = () => 'tryAgain';
        return 'remove';
      },
    };
    await start({ hides: () => isHidden });
    await explainFailure();
  }

  it('is removed once the user has confirmed it', async () => {
    await giveUp(() => undefined);
    expect([...stores.secrets]).toEqual([]);
  });

  it.each([
    ['the phone gives out the phrase again', () => (isHidden = false)],
    ['the phone was locked after the last tap', () => vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)],
  ])('is kept when %s', async (_, beforeRemoval) => {
    await giveUp(beforeRemoval);
    expect(stores.secrets.get('mnemonic')).toBe(phrase);
  });
});

describe('The backup of a wallet whose phrase did not come along to a new phone', () => {
  beforeEach(() => {
    iCloud = { [otherAddress]: otherPhrase, [address]: phrase };
    taps = { [backupFound]: () => 'restore', [lost]: () => 'tryAgain' };
  });

  it('brings it back, and lets the user choose a PIN, however often the app is killed', async () => {
    const copy = new Map(stores.preferences);
    for (let writes = 0, isKilled = true; isKilled; writes++) {
      stores = new KillableStores('iphone');
      for (const [key, text] of copy) stores.preferences.set(key, text);
      await start({ writes });
      isKilled = false;
      void stores.killed.then(() => (isKilled = true));
      await explainFailure();

      await start();
      if (isKilled) await explainFailure();
      expect(await readPhrase()).toBe(phrase);
      expect(await settled(firstValueFrom(user.hasPinCode))).toBe(false);
      expect(isAuth).not.toHaveBeenCalled();
    }
  });

  it('needs the PIN if the phone has one', async () => {
    stores.secrets.set('pinCode', '0471');
    isAuth.mockImplementation(async () => {
      taps[backupFound] = () => 'newWallet';
      taps['Error.walletLost.confirm'] = () => 'remove';
      return false;
    });
    await start();
    await explainFailure();
    expect(isAuth).toHaveBeenCalledOnce();
    expect(stores.secrets.has('mnemonic')).toBe(false);
  });

  it('is not taken for that of another wallet', async () => {
    iCloud = { [otherAddress]: otherPhrase };
    await start();
    await explainFailure();
    expect(messages()).toEqual([lost]);
  });
});
