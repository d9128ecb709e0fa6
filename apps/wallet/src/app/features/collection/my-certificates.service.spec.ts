import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, Subject, skip, take, type Observable } from 'rxjs';
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { partiesDouble } from '../../../../test/parties';
import { address, otherAddress } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { UserService } from '../../core/account/user.service';
import type { Reading } from '../../core/platform/reading';
import type { TokenSummary } from '../certificates/indexing/indexing-records';
import { ListRechecks } from '../certificates/news/list-rechecks';
import { ZerlinEventWatcherService } from '../certificates/news/zerlin-event-watcher.service';
import { ConfirmedTransfersService } from '../certificates/owned/confirmed-transfers.service';
import { OwnedCertificatesService } from '../certificates/owned/owned-certificates.service';
import { PendingNftService } from '../certificates/promised/pending-nft.service';
import type { CertificatesGroupedByIssuer, HeldCertificate } from '../certificates/reading/held-certificate';
import { MyCertificatesService } from './my-certificates.service';

const [brand, otherBrand] = [address, otherAddress];
const certificate = (certificateId: number, issuer: string = brand) =>
  ({ certificateId, network: 'polygon', issuer: { identity: { address: issuer } } }) as HeldCertificate;
const owning = (...ids: number[]) => ({ [brand]: ids.map((id) => certificate(id)) });

describe('MyCertificatesService', () => {
  const read =
    vi.fn<(chainType: string, owner: string, tokens?: TokenSummary[]) => Promise<CertificatesGroupedByIssuer>>();
  /** What a recheck finds. */
  const getTokens = vi.fn<() => Promise<TokenSummary[]>>();
  let $due: Subject<void>;
  const setDoubt = vi.fn();
  let $address: BehaviorSubject<string>;
  let $chainType: BehaviorSubject<string>;
  let $ownedChanged: Subject<void>;
  let $recorded: Subject<void>;
  let service: MyCertificatesService;
  const ownerOf = vi.fn(async () => otherAddress);

  /** What this phone has claimed, with its issuer, and passed on, as the chain has confirmed it. */
  let confirmed: { network: string; tokenId: string; issuer?: string }[];

  // Loaded with the real clock.
  beforeAll(() =>
    Promise.all([
      import('../certificates/promised/check-owner'),
      import('../certificates/owned/owned-by-now'),
      import('@zerlin/zerlinjs/issuer'),
    ]),
  );

  beforeEach(() => {
    vi.useFakeTimers();
    vi.spyOn(console, 'warn').mockReturnValue();
    read.mockReset().mockResolvedValue(owning(1));
    $address = new BehaviorSubject<string>(address);
    $chainType = new BehaviorSubject('mainnet');
    $ownedChanged = new Subject();
    $recorded = new Subject();
    $due = new Subject();
    confirmed = [];
    start();
  });
  afterEach(() => {
    vi.useRealTimers();
    localStorage.clear();
  });

  /** The phone keeps its storage, and nothing else. */
  function start(): void {
    TestBed.resetTestingModule();
    service = TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideZerlin({ $address, getWalletInstance: async () => ({ address, ...partiesDouble(ownerOf) }) }),
        { provide: UserService, useValue: { $chainType: { get: () => $chainType } } },
        { provide: ConfirmedTransfersService, useValue: { $recorded, listOf: async () => confirmed } },
        {
          provide: OwnedCertificatesService,
          useFactory: () =>
            Object.assign(new OwnedCertificatesService(), { getCertificatesGroupedByIssuer: read, getTokens }),
        },
        { provide: ListRechecks, useValue: { $due, setDoubt } },
        { provide: ZerlinEventWatcherService, useValue: { $ownedChanged } },
      ],
    }).inject(MyCertificatesService);
  }

  /** Returns a function that gives the readings since its last call, each as its status and its ids by issuer. */
  function follow(
    readings: Observable<Reading<CertificatesGroupedByIssuer>> = service.getAllMyCertificatesGroupedByIssuer(),
  ) {
    const seen: string[] = [];
    readings.subscribe(({ status, value = {} }) => {
      const groups = Object.values(value).map((group) => group.map(({ certificateId }) => certificateId).join());
      seen.push(`${status} ${groups.join('|')}`.trim());
    });
    return async (time = 0) => {
      await vi.advanceTimersByTimeAsync(time);
      return seen.splice(0);
    };
  }

  it('lists pending certificates after the owned ones of their brand, until they are owned', async () => {
    const pending = [certificate(7, otherBrand), certificate(8, brand.toLowerCase()), certificate(1)];
    for (const each of pending) TestBed.inject(PendingNftService).addPendingNft('mainnet', each);

    expect(await follow()()).toEqual(['reading', 'current 1,8|7']);
  });

  it.each([
    ['says so when it has nothing else', {}, 'failed'],
    ['shows the others', owning(1), 'current 1'],
  ])('that can’t know what is pending %s', async (_, owned, reading) => {
    read.mockResolvedValue(owned);
    vi.spyOn(TestBed.inject(PendingNftService), 'restore').mockResolvedValue(false);

    expect(await follow()()).toEqual(['reading', reading]);
  });

  it('drops a promised certificate that the brand has given to somebody else', async () => {
    TestBed.inject(PendingNftService).addPendingNft('mainnet', certificate(7));
    const readings = follow();
    expect(await readings()).toEqual(['reading', 'current 1,7']);

    ownerOf.mockResolvedValue('0x1111111111111111111111111111111111111111');
    expect(await follow()()).toEqual(['reading 1,7', 'current 1,7', 'reading 1,7', 'current 1']);
  });

  it('keeps the last list through a failed read, and reads again at the next transfer', async () => {
    const readings = follow();
    await readings();

    read.mockRejectedValueOnce(new Error('down')).mockResolvedValue(owning(1, 2));
    $ownedChanged.next();
    expect(await readings()).toEqual(['reading 1', 'failed 1']);
    $ownedChanged.next();
    expect(await readings()).toEqual(['reading 1', 'current 1,2']);
  });

  it('has in a list that can’t be read again what this phone has claimed and passed on since', async () => {
    read.mockResolvedValueOnce(owning(1, 2));
    const readings = follow();
    await readings();

    read.mockRejectedValue(new Error('down'));
    confirmed.push({ network: 'polygon', tokenId: '1' }, { network: 'polygon', tokenId: '3', issuer: brand });
    $recorded.next();
    expect(await readings()).toEqual(['reading 1,2', 'failed 2,3']);
  });

  it.each([
    ['the indexing API tells it', () => $ownedChanged.next()],
    ['the chain has confirmed it', () => $recorded.next()],
  ])('drops a certificate that has left the wallet, once %s', async (_, tell) => {
    const readings = follow();
    await readings();

    read.mockResolvedValue({});
    tell();
    expect(await readings()).toEqual(['reading 1', 'current']);
  });

  it.each([
    ['wallet', () => $address.next(otherAddress), ['mainnet', otherAddress]],
    ['chain type', () => $chainType.next('testnet'), ['testnet', address]],
  ])('shows nothing of the former %s, not even a late reply', async (_name, change, asked) => {
    const readings = follow();
    await readings();
    read.mockReturnValueOnce(new Promise((resolve) => setTimeout(resolve, 500, owning(1, 2))));
    $ownedChanged.next();
    await readings();

    read.mockRejectedValue(new Error('down'));
    change();

    expect(await readings(1000)).toEqual(['reading', 'failed']);
    expect(read).toHaveBeenLastCalledWith(...asked);
  });

  describe('on a recheck', () => {
    afterEach(() => void ownerOf.mockReset());

    const listing = (...ids: number[]) =>
      ids.map((tokenId): TokenSummary => ({ tokenId, network: 'polygon', issuer: brand }));
    const recheck = async (...ids: number[]) => {
      const readings = follow();
      await readings();
      read.mockImplementation(async (...[, , tokens = []]) => owning(...tokens.map(({ tokenId }) => Number(tokenId))));
      getTokens.mockResolvedValue(listing(...ids));
      $due.next();
      return readings(20_000);
    };

    it.each<[string, number[], string, number[], string[]]>([
      ['shows what the indexing API had missed', [], address, [1], ['current 1']],
      ['drops what has gone', [1, 2], otherAddress, [1], ['current 1']],
      ['changes nothing if nothing has changed', [1], address, [1], []],
      ['keeps what only a machine that is behind does not list', [1, 2], address, [1], []],
      ['brings back nothing that only a machine that is behind still lists', [1], otherAddress, [1, 2], []],
      ['shows what has come although the chain is out of reach', [1], '', [1, 2], ['current 1,2']],
      ['drops nothing while the chain is out of reach', [1, 2], '', [1], []],
    ])('%s', async (_, ids, owner, listed, readings) => {
      read.mockResolvedValue(ids.length ? owning(...ids) : {});
      ownerOf.mockImplementation(async () => owner || Promise.reject(new Error('The node is down')));
      expect(await recheck(...listed)).toEqual(readings);
    });

    it('changes nothing if the indexing API is out of reach', async () => {
      const readings = follow();
      await readings();
      getTokens.mockRejectedValue('down');
      $due.next();
      expect(await readings(1000)).toEqual([]);
      expect(getTokens).toHaveBeenCalled();
    });

    it('takes back that the list could not be refreshed', async () => {
      read.mockResolvedValueOnce(owning(1));
      await follow()();
      read.mockRejectedValueOnce('down');
      expect(await recheck(1)).toEqual(['current 1']);
      expect(setDoubt.mock.calls.slice(-2)).toEqual([[true], [false]]);
    });
  });

  describe('after a restart', () => {
    it.each([
      ['the last list until it has read', () => undefined, ['reading', 'reading 1,2', 'current 3']],
      [
        'the last list if it can’t read',
        () => read.mockRejectedValue('down'),
        ['reading', 'reading 1,2', 'failed 1,2'],
      ],
      [
        'nothing that this phone has passed on',
        () => confirmed.push({ network: 'polygon', tokenId: '2' }),
        ['reading', 'reading 1', 'current 3'],
      ],
      [
        'also what this phone has claimed since, once',
        () =>
          confirmed.push(
            { network: 'polygon', tokenId: '2', issuer: brand },
            { network: 'polygon', tokenId: '4', issuer: brand },
            { network: 'polygon', tokenId: '5', issuer: otherBrand },
          ),
        ['reading', 'reading 1,2,4|5', 'current 3'],
      ],
      ['nothing of another wallet', () => $address.next(otherAddress), ['reading', 'current 3']],
      ['nothing of another chain type', () => $chainType.next('testnet'), ['reading', 'current 3']],
    ])('shows %s', async (_, change, expected) => {
      read.mockResolvedValueOnce(owning(1, 2)).mockResolvedValue(owning(3));
      await follow()();
      change();
      start();
      expect(await follow()()).toEqual(expected);
    });

    it('shows the last list although a stranger has sent something of a brand whose name is a book', async () => {
      const gift = certificate(2, otherBrand);
      gift.issuer!.identity.data = { name: 'a'.repeat(400_000) };
      read.mockResolvedValueOnce({ ...owning(1), [otherBrand]: [gift] });
      await follow()();
      start();
      expect(await follow()()).toContain('reading 1|2');
    });

    it.each([
      ['that was empty', {}],
      ['that a stranger has filled up', { [brand]: Array.from({ length: 5000 }, (_, id) => certificate(id)) }],
    ])('shows no last list %s', async (_, owned) => {
      read.mockResolvedValueOnce(owning(1)).mockResolvedValueOnce(owned);
      const readings = follow();
      await readings();
      $ownedChanged.next();
      await readings();
      start();
      expect(await follow()()).toEqual(['reading', 'current 1']);
    });
  });

  describe('shows a brand whose identity can’t be read', () => {
    const on = (network: string, data?: object, id = 1) => {
      const held = certificate(id);
      return { ...held, network, issuer: { identity: { ...held.issuer!.identity, data } } } as HeldCertificate;
    };
    const namesAfter = async (...owned: HeldCertificate[]) => {
      read.mockResolvedValue({ [brand]: owned });
      const shown = vi.fn<(reading: Reading<CertificatesGroupedByIssuer>) => void>();
      service.getAllMyCertificatesGroupedByIssuer().subscribe(shown);
      await vi.advanceTimersByTimeAsync(0);
      return Object.values(shown.mock.lastCall![0].value!).flatMap((certificates) =>
        certificates.map(({ issuer }) => issuer?.identity.data?.name),
      );
    };

    it('under its last name, also after restarts, until it has removed that', async () => {
      await namesAfter(on('polygon', { name: 'Halden & Roe' }));
      for (let restart = 0; restart < 2; restart++) {
        expect(await namesAfter(on('polygon'), on('polygon', undefined, 2))).toEqual(['Halden & Roe', 'Halden & Roe']);
        start();
      }
      expect(await namesAfter(on('polygon', {}))).toEqual([undefined]);
      expect(await namesAfter(on('polygon'))).toEqual([undefined]);
    });

    it('under no name that somebody else can have given it', async () => {
      const promise = on('polygon', { name: 'Halden & Roe' }, 7);
      TestBed.inject(PendingNftService).addPendingNft('mainnet', promise);
      await namesAfter(on('norelle', { name: 'Copper Fox' }));
      for (let restart = 0; restart < 2; restart++) {
        const names = await namesAfter(on('norelle'), on('polygon', undefined, 2));
        expect(names).toEqual(['Copper Fox', undefined, 'Halden & Roe']);
        start();
      }
    });
  });

  it('hands a read ahead over to the next subscriber only, and not for long', async () => {
    const readAhead = () => follow(service.getAllMyCertificatesGroupedByIssuer({ readAhead: true }));
    await readAhead()();
    await follow()();
    expect(read).toHaveBeenCalledTimes(1);
    await follow()();
    expect(read).toHaveBeenCalledTimes(2);

    await readAhead()(5000);
    await follow()();
    expect(read).toHaveBeenCalledTimes(4);
  });

  it('hands no read ahead over to the read that follows a change', async () => {
    const page = follow();
    await follow(service.getAllMyCertificatesGroupedByIssuer({ readAhead: true }).pipe(skip(1), take(1)))();
    await page();
    read.mockResolvedValue(owning(1, 2));
    $ownedChanged.next();
    expect(await page()).toEqual(['reading 1', 'current 1,2']);
    expect(await follow()()).toEqual(['reading 1,2', 'current 1,2']);
  });

  it('fails while a new wallet does not open, and reads once it has', async () => {
    $address.next('');
    const readings = follow();
    expect(await readings(10_000)).toEqual(['reading', 'failed']);

    $address.next(address);
    expect(await readings()).toEqual(['reading', 'current 1']);
  });

  it.each([
    [brand.toLowerCase(), 2],
    [otherBrand, 0],
    ['no address', 0],
  ])('finds of the issuer %s %i certificates', async (issuer, length) => {
    read.mockResolvedValue(owning(1, 2));
    const listed = vi.fn();
    service.getAllMyCertificatesIssuedBy(issuer).subscribe(listed);
    await vi.advanceTimersByTimeAsync(0);

    expect(listed.mock.lastCall![0]).toMatchObject({ value: { certificates: { length }, totalIssuers: 1 } });
  });
});
