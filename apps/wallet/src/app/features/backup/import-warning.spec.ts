import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { UnconfirmedError } from '@zerlin/zerlinjs/unreachable';
import { BehaviorSubject, Subject, of, throwError } from 'rxjs';
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { storageKeys } from '../../../config/storage-keys';
import { FakeDialogs } from '../../../../test/dialogs';
import { FakeServer, failure } from '../../../../test/fake-server';
import { NativeStore } from '../../../../test/native-store';
import { partiesDouble } from '../../../../test/parties';
import { address, otherAddress } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { UserService, type BackupStatusRecord } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { NativeStorage } from '../../core/native/native-storage';
import { NavigationService } from '../../core/platform/navigation.service';
import { SessionService } from '../unlock/session.service';
import { BadgeClaimService } from '../badges/badge-claim.service';
import { invalidateCacheIfNeeded, keepBadges } from '../badges/poap-cache';
import { PoapService } from '../badges/poap.service';
import { ConfirmedTransfersService } from '../certificates/owned/confirmed-transfers.service';
import { BackupCloud } from './backup-cloud';
import { BackupReader } from './backup-reader';
import { HeldOnChain } from './held-on-chain';
import { ImportWarning } from './import-warning';

const token = (tokenId: string) => ({ tokenId, network: 'polygon', issuer: otherAddress });
const record = (type: BackupStatusRecord['type'], more: Partial<BackupStatusRecord> = {}): BackupStatusRecord => ({
  ...{ address, type, date: 1, isBackedUp: true },
  ...more,
});
const silence = () => new Promise<never>(() => undefined);

describe('Before another wallet takes the place of this one', () => {
  let dialogs: FakeDialogs;
  let store: NativeStore;
  /** What the servers reply: the indexing API by chain type, and the badge service. */
  let replies: Record<'mainnet' | 'testnet' | 'badges', () => unknown>;
  let heldOnChain: string[];
  let records: BackupStatusRecord[];
  let isIPhone: boolean;
  let silentSignIn: () => Promise<unknown>;
  let cloud: () => Promise<Awaited<ReturnType<BackupReader['check']>>>;
  const $route = new Subject<string>();
  const $resumedLocked = new Subject<void>();

  const mayReplace = async (): Promise<boolean> => {
    const answer = TestBed.inject(ImportWarning).mayReplaceWallet();
    return (await Promise.all([answer, vi.advanceTimersByTimeAsync(10_000)]))[0];
  };
  const ownWatch = (): void => void (replies.mainnet = () => [token('1')]);
  const question = (): unknown => dialogs.confirm.mock.lastCall?.[0].message;

  // Loaded with the real clock.
  beforeAll(() => Promise.all([import('../certificates/promised/check-owner'), import('@zerlin/zerlinjs/issuer')]));

  beforeEach(() => {
    vi.useFakeTimers();
    localStorage.clear();
    dialogs = new FakeDialogs();
    store = new NativeStore();
    replies = { mainnet: () => [], testnet: () => [], badges: () => [] };
    heldOnChain = [];
    records = [];
    isIPhone = true;
    silentSignIn = async () => undefined;
    cloud = async () => ({ type: 'icloud', isBackedUp: false });

    const server = new FakeServer();
    server.reply = (url) => replies[(/mainnet|testnet/.exec(url)?.[0] as 'mainnet' | undefined) ?? 'badges']();
    const ownerOf = () => ({ call: async () => address });
    TestBed.configureTestingModule({
      providers: [
        dialogs.provider,
        server.provider,
        provideZerlin({
          getWalletInstance: async () => ({ contracts: { smartAssetContract: { methods: { ownerOf } } } }),
        }),
        { provide: NativeStorage, useValue: store },
        { provide: SessionService, useValue: { $resumedLocked } },
        { provide: NavigationService, useValue: { currentRoute: $route } },
        { provide: UserService, useValue: { $chainType: { get: () => of('testnet') }, getBackups: () => of(records) } },
        {
          provide: BackupCloud,
          useValue: { store: async () => (isIPhone ? {} : { signInSilently: () => silentSignIn() }) },
        },
        { provide: BackupReader, useValue: { check: () => cloud() } },
        { provide: HeldOnChain, useValue: { by: async () => heldOnChain } },
      ],
    });
  });
  afterEach(() => vi.useRealTimers());

  it('asks nothing when the wallet is empty', async () => {
    expect(await mayReplace()).toBe(true);
    expect(dialogs.confirm).not.toHaveBeenCalled();
  });

  it('asks nothing, and at once, when the last product was sold from another phone and the wallet can’t be opened', async () => {
    await store.setItem(storageKeys.lastCollection, {
      holder: `mainnet/${address}`,
      brands: [{ tokens: [token('1')], data: {} }],
    });
    Object.assign(TestBed.inject(ZerlinService), { getWalletInstance: silence });
    const answer = vi.fn();
    void TestBed.inject(ImportWarning).mayReplaceWallet().then(answer);
    await vi.advanceTimersByTimeAsync(100);
    expect(answer).toHaveBeenCalledWith(true);
  });

  it('allows nothing, without a question, once a link has opened another page', async () => {
    const url = vi.spyOn(TestBed.inject(Router), 'url', 'get').mockReturnValue('/home-import');
    replies.mainnet = () => {
      url.mockReturnValue('/passport');
      return [token('1')];
    };
    expect(await mayReplace()).toBe(false);
    expect(dialogs.confirm).not.toHaveBeenCalled();
  });

  const claim = (): Promise<unknown> =>
    store.setItem(storageKeys.confirmedTransfers, [{ ...token('7'), wallet: address }]);

  it.each<[string, () => unknown]>([
    ['a certificate on a test network, which are shown', () => (replies.testnet = () => [token('1')])],
    ['a certificate on a main network, which are not shown', ownWatch],
    ['a certificate that the wallet can’t show', () => (replies.mainnet = () => [null])],
    ['a certificate that was promised', () => localStorage.setItem('pendingNfts', '[{"network":"norelle"}]')],
    [
      'a certificate that was promised, once an iPhone has cleared the web storage',
      () => store.setItem(storageKeys.pendingNftsCopy, { wallet: address, records: [{ network: 'norelle' }] }),
    ],
    ['a certificate that was just claimed', claim],
    [
      'a certificate that was just claimed, while the indexing API fails',
      async () => {
        await claim();
        replies.mainnet = failure;
      },
    ],
    ['a badge', () => (replies.badges = () => [{ tokenId: '1', event: {} }])],
  ])('warns of the loss of %s', async (_what, prepare) => {
    await prepare();
    expect(await mayReplace()).toBe(false);
    expect(question()).toBe('Import.hazardModal.description');
  });

  it.each(
    (['mainnet', 'badges'] as const).flatMap((service) => [
      [service, 'fails', failure] as const,
      [service, 'talks nonsense', () => ({ error: 'Come back later' })] as const,
      [service, 'is silent', silence] as const,
    ]),
  )('warns of a possible loss when the server of %s %s', async (service, _how, reply) => {
    replies[service] = reply;
    expect(await mayReplace()).toBe(false);
    expect(question()).toBe('Import.hazardModal.unknown');
  });

  it.each([
    ['a product', ['polygon/1'], 'description'],
    ['money', ['money/137'], 'money'],
    ['a product and money', ['polygon/1', 'money/137'], 'money'],
    ['more than it has told', ['unrefuted'], 'unknown'],
  ])('warns of %s that only the chain knows of', async (_what, held, warning) => {
    heldOnChain = held;
    expect(await mayReplace()).toBe(false);
    expect(question()).toBe(`Import.hazardModal.${warning}`);
  });

  it.each([
    ['warns', 'still the brand', otherAddress, otherAddress, false],
    ['warns', 'the wallet itself', address, otherAddress, false],
    ['asks nothing', 'the wallet, for which a stranger has only reserved the id', address, '', true],
  ])('%s if the owner of what was promised is %s', async (_what, _who, owner, issuer, isEmpty) => {
    const parties = partiesDouble(
      async () => owner,
      async () => issuer,
    );
    Object.assign(TestBed.inject(ZerlinService), { getWalletInstance: async () => ({ address, ...parties }) });
    localStorage.setItem('pendingNfts', '[{"network":"norelle","chainType":"mainnet","certificateId":7}]');
    expect(await mayReplace()).toBe(isEmpty);
  });

  it('warns of a possible loss when the phone does not say what was promised', async () => {
    vi.spyOn(store, 'getItem').mockRejectedValue(new Error('no answer'));
    expect(await mayReplace()).toBe(false);
    expect(question()).toBe('Import.hazardModal.unknown');
  });

  it.each<[string, boolean, () => Promise<unknown>]>([
    ['confirms it', true, async () => undefined],
    ['refuses it', true, failure],
    ['has not mined it for long', false, () => Promise.reject(new UnconfirmedError())],
  ])('warns of a possible loss during a claim; when the chain %s, the wallet is empty: %s', async (_, isEmpty, end) => {
    let endClaim!: () => void;
    const first = () => new Promise<void>((resolve) => (endClaim = resolve)).then(end);
    const claim = (send: () => Promise<unknown>): Promise<unknown> =>
      TestBed.inject(ConfirmedTransfersService)
        .duringClaim({ network: 'mainnet', certificateId: 7 }, send)
        .catch(() => undefined);
    const claiming = claim(first);
    expect(await mayReplace()).toBe(false);
    expect(question()).toBe('Import.hazardModal.unknown');

    endClaim();
    await claiming;
    expect(await mayReplace()).toBe(isEmpty);

    await claim(failure); // another try says nothing about the first
    expect(await mayReplace()).toBe(isEmpty);
  });

  it('warns of a possible loss of a claimed badge, unless its queue has failed', async () => {
    let status = 'IN_PROCESS';
    vi.spyOn(TestBed.inject(PoapService), 'claimPOAP').mockReturnValue(of({ queue_uid: 7 }));
    vi.spyOn(TestBed.inject(PoapService), 'getQueueStatus').mockImplementation(() => of({ status }));
    void TestBed.inject(BadgeClaimService).claim({ qr_hash: 'h', secret: 's' });
    await vi.advanceTimersByTimeAsync(200_000);
    expect(await mayReplace()).toBe(false);
    expect(question()).toBe('Import.hazardModal.unknown');

    vi.spyOn(TestBed.inject(PoapService), 'claimPOAP').mockImplementation(() => throwError(() => new Error('offline')));
    void TestBed.inject(BadgeClaimService).claim({ qr_hash: 'h', secret: 's' });
    await vi.advanceTimersByTimeAsync(200_000);
    expect(await mayReplace()).toBe(false);

    status = 'FINISH_WITH_ERROR';
    expect(await mayReplace()).toBe(true);
  });

  it.each([
    [address, false],
    [otherAddress, true],
  ])('goes by the last badges of %s, as the service may have lost its list: %s', async (holder, isEmpty) => {
    invalidateCacheIfNeeded(holder);
    keepBadges([{ tokenId: 1, event: {} }]);
    keepBadges([]);
    expect(await mayReplace()).toBe(isEmpty);
  });

  describe.each([true, false])('and the wallet owns a watch (iPhone: %s)', (isOnIPhone) => {
    const type = isOnIPhone ? 'icloud' : 'google';
    const email = isOnIPhone ? undefined : 'me@home';
    const found = (isBackedUp: boolean) => () => Promise.resolve({ type, email, isBackedUp } as const);

    beforeEach(() => {
      isIPhone = isOnIPhone;
      ownWatch();
    });

    it.each<[string, BackupStatusRecord[], typeof cloud, boolean]>([
      ['was written down', [record('manual')], found(false), true],
      ['is in the cloud', [], found(true), true],
      ['was in the cloud, and is gone', [record(type, { email })], found(false), false],
      ['was in the cloud, which fails now', [record(type, { email })], failure, true],
      ['was in the cloud, which is silent now', [record(type, { email })], silence, true],
      ['was not in the cloud, which fails now', [record(type, { email, isBackedUp: false })], failure, false],
      ['is that of another wallet', [record('manual', { address: otherAddress })], found(false), false],
    ])('goes by its backup, which %s', async (_what, known, check, isSafe) => {
      records = known;
      cloud = check;
      expect(await mayReplace()).toBe(isSafe);
      expect(dialogs.confirm).toHaveBeenCalledTimes(isSafe ? 0 : 1);
    });
  });

  it('goes by the last check of the drive when that needs a sign-in, or another account is signed in', async () => {
    isIPhone = false;
    ownWatch();
    records = [record('google', { email: 'me@home' })];
    cloud = async () => ({ type: 'google', email: 'me@work', isBackedUp: false });
    expect(await mayReplace()).toBe(true);

    const check = vi.fn(cloud);
    cloud = check;
    silentSignIn = failure;
    expect(await mayReplace()).toBe(true);
    expect(check).not.toHaveBeenCalled();
  });

  it('asks again only about something new, until the user leaves the import or the phone', async () => {
    dialogs.confirm.mockResolvedValue(true);
    const questionsAfter = async (change: () => unknown): Promise<number> => {
      dialogs.confirm.mockClear();
      change();
      expect(await mayReplace()).toBe(true);
      return dialogs.confirm.mock.calls.length;
    };
    expect(await questionsAfter(() => (replies.mainnet = failure))).toBe(1);
    expect(await questionsAfter(() => $route.next('/backup-import?a=1'))).toBe(0);
    expect(await questionsAfter(ownWatch)).toBe(1);
    expect(await questionsAfter(() => (replies.badges = failure))).toBe(0);
    expect(await questionsAfter(() => (replies.mainnet = () => [token('1'), token('2')]))).toBe(1);
    expect(await questionsAfter(() => $route.next('/home-import'))).toBe(1);
    expect(await questionsAfter(() => $resumedLocked.next())).toBe(1);
  });

  it('leaves no loader behind when there is no wallet yet, and none can be opened', async () => {
    Object.assign(TestBed.inject(ZerlinService), { $expectedAddress: new BehaviorSubject(undefined) });
    await expect(mayReplace()).rejects.toThrow();
    expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  });
});
