import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { address, otherAddress } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { ChinaService } from '../../../core/platform/china.service';
import { CertificateReader } from './certificate-reader.service';
import { readEarly } from './early-read';

const link = { network: 'polygon', certificateId: 12, passphrase: 'abc' } as const;
const whole = { certificateId: 12, content: {}, issuer: {}, owner: {} };
const getCertificate = vi.fn<() => Promise<object>>();
const wallet = { address, methods: { getCertificate } };
const readOnlyWallet = { ...wallet, globalConfiguration: {}, setDefaultQuery: () => wallet };
const $address = new BehaviorSubject(address);

beforeEach(() => {
  vi.useFakeTimers();
  $address.next(address);
  getCertificate.mockReset().mockResolvedValue(whole);
  TestBed.configureTestingModule({ providers: [provideZerlin({ $address, getWalletInstance: async () => wallet })] });
});
afterEach(() => vi.useRealTimers());

it.each([
  ['the same link', { certificateId: '12' }, address, 0, { certificate: whole }],
  ['another network', { network: 'mainnet' }, address, 0, undefined],
  ['another passphrase', { passphrase: 'xyz' }, address, 0, undefined],
  ['another wallet', {}, otherAddress, 0, undefined],
  ['the same link five seconds later', {}, address, 5000, undefined],
] as const)(
  'the read of a link check serves one passport, and only its own: %s',
  async (_what, change, holder, delay, taken) => {
    const reader = TestBed.inject(CertificateReader);
    await reader.readAhead(link);
    $address.next(holder);
    vi.advanceTimersByTime(delay);

    expect(reader.takeReadAhead({ ...link, ...change })).toEqual(taken);
    expect(reader.takeReadAhead({ ...link, ...change })).toBeUndefined();
  },
);

const never = new Promise<never>(() => undefined);
const late = (answer: object, time = 1000) => new Promise<object>((resolve) => setTimeout(() => resolve(answer), time));

it.each<[string, () => Promise<object>, object, number]>([
  ['is taken over by its check', async () => whole, {}, 0],
  ['is taken over while it runs', () => late(whole), {}, 0],
  ['is taken over while it runs, and repeated if a part is missing', () => late({}), {}, 1],
  ['that has failed by then is repeated', () => Promise.reject(new Error('No network')), {}, 1],
  ['that has left a part out by then is repeated', async () => ({ ...whole, owner: undefined }), {}, 1],
  ['does not serve another link', () => never, { certificateId: 13 }, 1],
])('a read that begins with the arrival of a link %s', async (_what, answer, change, ownReads) => {
  const reader = TestBed.inject(CertificateReader);
  getCertificate.mockImplementationOnce(answer);
  void reader.begin(link);
  await vi.advanceTimersByTimeAsync(250);
  expect(reader.takeReadAhead(link)).toBeUndefined(); // a passport shows only what was checked
  getCertificate.mockClear();

  const read = reader.readAhead({ ...link, ...change });
  await vi.advanceTimersByTimeAsync(1000);
  await read;

  expect(getCertificate).toHaveBeenCalledTimes(ownReads);
});

const noOwner = { certificateId: 12, content: { data: {} }, issuer: {} };
const noContent = { ...whole, content: { isUnchecked: true } };

describe.each<[string, (reader: CertificateReader) => Promise<object>]>([
  ['the passport', (reader) => reader.read(link)],
  ['the check of its link', (reader) => reader.readAhead(link)],
  [
    'the web page before Angular',
    (reader) => {
      readEarly(async () => ({ readOnlyWallet: () => readOnlyWallet }) as never, link);
      return reader.read(link);
    },
  ],
])('A first read for %s', (place, read) => {
  it.each<[string, object, time: number, reads: number]>([
    ['that has found all is not repeated', whole, 0, 1],
    ['that lacks a part is repeated once', noOwner, 5000, 2],
    ['that lacks the content is repeated once', noContent, 5000, 2],
    [
      'whose code the brand refuses is not repeated',
      { ...whole, content: { isUnchecked: true, isRefused: true } },
      0,
      1,
    ],
    ['that has waited for a silent server is not repeated', noOwner, 12_000, 1],
  ])('%s', async (_what, answer, time, reads) => {
    getCertificate.mockImplementation(() => late(answer, time));
    const reading = read(TestBed.inject(CertificateReader));
    await vi.advanceTimersByTimeAsync(reads * time);

    expect(await reading).toEqual(answer);
    expect(getCertificate).toHaveBeenCalledTimes(reads);
  });

  it('keeps what it has found if the second one finds less', async () => {
    getCertificate.mockResolvedValueOnce(noOwner).mockResolvedValueOnce({ ...noContent, issuer: undefined });
    expect(await read(TestBed.inject(CertificateReader))).toEqual({ ...noOwner, owner: {} });
    getCertificate.mockResolvedValueOnce(noOwner).mockRejectedValueOnce(new Error('No network'));
    expect(await read(TestBed.inject(CertificateReader))).toEqual(noOwner);
  });

  it.each<[string, object, isWaitedFor: boolean]>([
    place === 'the check of its link'
      ? ['that lacks a part, which the check would refuse, waits for the second one', noOwner, true]
      : ['is not held up for long by the second one', noOwner, false],
    ['that has found no content waits for the second one', noContent, true],
  ])('%s', async (_what, first, isWaitedFor) => {
    getCertificate.mockResolvedValueOnce(first).mockImplementationOnce(() => late(whole, 15_000));
    const outcome = vi.fn();
    void read(TestBed.inject(CertificateReader)).then(outcome);
    await vi.advanceTimersByTimeAsync(10_000);
    expect(outcome).toHaveBeenCalledTimes(isWaitedFor ? 0 : 1);
    await vi.advanceTimersByTimeAsync(5000);
    expect(outcome).toHaveBeenCalledExactlyOnceWith(isWaitedFor ? expect.objectContaining({ owner: {} }) : noOwner);
  });
});

describe('An own product that is tapped', () => {
  const own = { network: 'polygon', certificateId: 12 } as const;
  const known = { certificateId: 12, content: { data: {} }, issuer: { identity: { isApproved: true } } };
  const withdrawn = { ...known, issuer: { identity: { isApproved: false } } };

  it.each<[string, phoneKnows: object, readTime: number, opensAfter: number, shown: object]>([
    ['opens complete', known, 200, 200, { certificate: whole }],
    ['opens with what the phone knows if the node is slow', known, 5000, 300, { certificate: known }],
    ['whose brand the list calls otherwise opens once it is read', withdrawn, 5000, 5000, { certificate: whole }],
    ['that the phone does not know opens once it is read', { certificateId: 12 }, 5000, 5000, { certificate: whole }],
  ])('%s', async (_what, phoneKnows, readTime, opensAfter, shown) => {
    getCertificate.mockImplementationOnce(() => late(whole, readTime)).mockResolvedValue(phoneKnows);
    const reader = TestBed.inject(CertificateReader);
    const opening = vi.fn();
    void reader.readOwn(own, true).then(opening);
    await vi.advanceTimersByTimeAsync(opensAfter - 1);
    expect(opening).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);

    const ahead = reader.takeReadAhead(own);
    expect(ahead).toMatchObject(shown);
    await vi.advanceTimersByTimeAsync(readTime);
    expect(await (ahead?.reading ?? ahead?.certificate)).toBe(whole);
  });
});

it.each([
  ['in China is repeated by way of the proxy', true, 2],
  ['elsewhere is not repeated', false, 1],
])('an early read that silent servers have ended before Angular arrives %s', async (_where, isChina, reads) => {
  TestBed.overrideProvider(ChinaService, { useValue: { isChina: async () => isChina } });
  getCertificate.mockImplementationOnce(() => late(noContent, 15_000));
  readEarly(async () => ({ readOnlyWallet: () => readOnlyWallet }) as never, link);
  await vi.advanceTimersByTimeAsync(15_000);

  expect(await TestBed.inject(CertificateReader).read(link)).toEqual(isChina ? whole : noContent);
  expect(getCertificate).toHaveBeenCalledTimes(reads);
});

it('a passport that is already shown is read only once each time', async () => {
  getCertificate.mockResolvedValue(noOwner);
  await TestBed.inject(CertificateReader).read(link, true);
  expect(getCertificate).toHaveBeenCalledTimes(1);
});
