import { TestBed } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { address, otherAddress } from '../../../../../test/wallets';
import { provideZerlin } from '../../../../../test/zerlin';
import { CertificateReader } from './certificate-reader.service';

const link = { network: 'polygon', certificateId: 12, passphrase: 'abc' } as const;
const whole = { certificateId: 12, content: {}, issuer: {}, owner: {} };
const getCertificate = vi.fn<() => Promise<object>>();
const wallet = { address, methods: { getCertificate } };
const $address = new BehaviorSubject(address);

beforeEach(() => {
  vi.useFakeTimers();
  $address.next(address);
  getCertificate.mockReset().mockResolvedValue(whole);
  TestBed.configureTestingModule({ providers: [provideZerlin({ $address, getWalletInstance: async () => wallet })] });
});
afterEach(() => vi.useRealTimers());

it.each([
  ['the same link', { certificateId: '12' }, address, 0, whole],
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

    expect(reader.takeReadAhead({ ...link, ...change })).toBe(taken);
    expect(reader.takeReadAhead({ ...link, ...change })).toBeUndefined();
  },
);

const never = new Promise<never>(() => undefined);
const late = (answer: object) => new Promise<object>((resolve) => setTimeout(() => resolve(answer), 1000));

it.each<[string, () => Promise<object>, object, number]>([
  ['is taken over by its check', async () => whole, {}, 0],
  ['is taken over while it runs', () => late(whole), {}, 0],
  ['is taken over while it runs, though a part will be missing', () => late({}), {}, 0],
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
