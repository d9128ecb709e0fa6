import { TestBed } from '@angular/core/testing';
import { Interruptions, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { NativeStore } from '../../../../../test/native-store';
import { partiesDouble } from '../../../../../test/parties';
import { address } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { NativeStorage } from '../../../core/native/native-storage';
import { VibrationService } from '../../../core/native/vibration';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import type { ContractEventLog } from '../indexing/indexing-records';
import { ConfirmedTransfersService } from '../owned/confirmed-transfers.service';
import { NewsAnnouncer, type News } from './news-announcer';

const hour = 3_600_000;
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

const brand = `0x${'b'.repeat(40)}`;
const stranger = `0x${'c'.repeat(40)}`;

const about = (_tokenId: string, { network = 'mainnet', _sender }: { network?: string; _sender?: string } = {}) =>
  ({ network, returnValues: { _tokenId, _sender } }) as ContractEventLog;
const bag = about('1');
/** So many certificates of a stranger. */
const fakes = (count: number, parts?: Parameters<typeof about>[1]) =>
  Array.from({ length: count }, (_, index) => about(`${index + 10}`, parts));

let announcer: NewsAnnouncer;
let toasts: string[];
let names: (string | undefined)[];
let vibrations: number;

/**
 * By certificate id. Those that are not listed belong to this wallet, and the stranger has issued them. An empty issuer
 * stands for an id that is only reserved.
 */
let owners: Record<string, string>;
let issuers: Record<string, string>;
/** Resolves once the node has time for a question. */
let node: () => Promise<unknown>;

/** The chain answers on the main network only. */
const openWallet = async (network: string) => {
  if (network !== 'mainnet') return new Promise(() => undefined);
  const parties = partiesDouble(
    async (id) => {
      await node();
      return owners[id!] ?? address;
    },
    async (id) => issuers[id!] ?? stranger,
  );
  return {
    address,
    web3: parties.web3,
    contracts: {
      ...parties.contracts,
      identityContract: {
        methods: { addressIsApproved: (issuer: string) => ({ call: async () => issuer === brand }) },
      },
    },
    methods: {
      getCertificate: async () => ({
        content: { isAuthentic: true, data: { name: 'Corso' } },
        issuer: { identity: { address: brand }, isIdentityAuthentic: true, isIdentityVerified: true },
      }),
    },
  };
};

beforeAll(() => import('@zerlin/zerlinjs/issuer')); // its first load takes real time
beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  [toasts, names, vibrations] = [[], [], 0];
  [owners, issuers] = [{}, { '1': brand }];
  node = async () => undefined;
  const show = ({ message, header }: { message: string; header?: string }) => {
    toasts.push(message.replace(/.*\./, ''));
    names.push(header);
  };
  TestBed.configureTestingModule({
    providers: [
      provideZerlin({ getWalletInstance: openWallet }),
      { provide: NativeStorage, useValue: new NativeStore() },
      { provide: ToasterService, useValue: { show } },
      { provide: VibrationService, useValue: { vibrateRepeat: () => vibrations++ } },
      { provide: EventLoggerService, useValue: { logEvent: () => undefined } },
    ],
  });
  announcer = TestBed.inject(NewsAnnouncer);
});
afterEach(() => vi.useRealTimers());

/** Announces the events, and returns the toasts that follow. */
async function announce(news: News, events: ContractEventLog[]): Promise<string[]> {
  toasts = [];
  announcer.announce(news, events);
  await pass(20_000);
  return toasts;
}

it('a stranger’s certificate that comes and goes is told once an hour in each direction, a brand’s always', async () => {
  for (const isFirst of [true, false, false]) {
    for (const direction of ['TransferTo', 'TransferFrom'] as const) {
      expect(await announce(direction, fakes(1))).toEqual(isFirst ? [direction] : []);
      expect(await announce(direction, [bag])).toEqual([direction]);
    }
  }
  expect(vibrations).toBe(8);

  await pass(hour);
  expect(await announce('TransferTo', fakes(1))).toEqual(['TransferTo']);
});

it('all that strangers send is told five times an hour, and as often their messages', async () => {
  expect(await announce('TransferTo', [...fakes(100), bag])).toHaveLength(6);
  expect(await announce('TransferFrom', [...fakes(100), bag])).toHaveLength(1);

  const messages = [...fakes(9, { _sender: stranger }), about('1', { _sender: brand })];
  expect(await announce('MessageReceive', [messages[0]!, messages[0]!])).toHaveLength(1);
  expect(await announce('MessageReceive', messages)).toHaveLength(5);
  expect(await announce('MessageReceive', messages)).toHaveLength(1);
});

it('what the user has claimed is told by its name, whoever issued it, and only once', async () => {
  await announce('TransferTo', fakes(9));
  expect(names).not.toContain('Corso');
  const claimed = about('77');
  await TestBed.inject(ConfirmedTransfersService).duringClaim({ network: 'mainnet', certificateId: 77 }, async () => 0);

  expect(await announce('TransferTo', [claimed])).toEqual(['TransferTo']);
  expect(names.at(-1)).toBe('Corso');
  expect(await announce('TransferTo', [claimed])).toEqual([]);
});

it('news wait until nothing important is open', async () => {
  let close!: () => void;
  void TestBed.inject(Interruptions).holdDuring(() => new Promise<void>((resolve) => (close = resolve)));

  expect(await announce('TransferTo', [bag])).toEqual([]);
  close();
  await pass(0);
  expect(toasts).toEqual(['TransferTo']);
});

it('an id that was only reserved for the wallet is no news, whoever wrote of it, until it leaves', async () => {
  const flood = fakes(300);
  for (const { returnValues } of flood) issuers[returnValues._tokenId!] = '';

  expect(await announce('TransferTo', [...flood, bag])).toHaveLength(1);
  expect(await announce('MessageReceive', fakes(9, { _sender: stranger }))).toEqual([]);
  expect(await announce('TransferFrom', flood)).toHaveLength(5);

  await TestBed.inject(ConfirmedTransfersService).duringClaim({ network: 'mainnet', certificateId: 10 }, async () => 0);
  expect(await announce('TransferTo', fakes(1))).toEqual([]);
  issuers = {};
  await pass(hour);
  expect(await announce('TransferTo', fakes(1))).toEqual(['TransferTo']);
});

it('a flood of reserved ids does not drown a brand’s product while the node is slow', async () => {
  let waiting = 0;
  node = async () => {
    await new Promise((resolve) => setTimeout(resolve, 10 * ++waiting)); // one after the other
    waiting--;
  };
  const flood = fakes(1000);
  for (const { returnValues } of flood) issuers[returnValues._tokenId!] = '';
  expect(await announce('TransferTo', [...flood, bag])).toHaveLength(1);
  expect(names).toEqual(['Corso']);
});

it('what the node does not know yet is told five times an hour, and uses up nobody else’s toasts', async () => {
  const flood = fakes(100);
  for (const { returnValues } of flood) {
    issuers[returnValues._tokenId!] = '';
    owners[returnValues._tokenId!] = brand; // which has reserved the id, and then issued and sent the certificate
  }
  expect(await announce('TransferTo', flood)).toHaveLength(5);
  expect(await announce('TransferTo', flood)).toEqual([]);

  issuers = { '1': brand };
  expect(await announce('TransferTo', [...fakes(100), bag])).toHaveLength(6);
});

it('a network that does not answer is no refusal, and holds up no other', async () => {
  announcer.announce('TransferTo', [...fakes(9, { network: 'polygon' }), bag]);

  await pass(100);
  expect(toasts).toHaveLength(1);
  await pass(2000);
  expect(toasts).toHaveLength(6);

  await pass(2000);
  expect(await announce('TransferFrom', fakes(3, { network: 'polygon' }))).toHaveLength(3);
});
