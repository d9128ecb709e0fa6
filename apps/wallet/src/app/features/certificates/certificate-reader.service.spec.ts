import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import { address, otherAddress } from '../../../../test/wallets';
import { provideZerlin } from '../../../../test/zerlin';
import { CertificateReader } from './certificate-reader.service';

afterEach(() => vi.useRealTimers());

const link = { network: 'polygon', certificateId: 12, passphrase: 'abc' } as const;

it.each([
  ['the same link', { certificateId: '12' }, address, 0, 0],
  ['another network', { network: 'mainnet' }, address, 0, 1],
  ['another passphrase', { passphrase: 'xyz' }, address, 0, 1],
  ['another wallet', {}, otherAddress, 0, 1],
  ['the same link five seconds later', {}, address, 5000, 1],
] as const)(
  'the read of a link check serves one passport, and only its own: %s',
  async (_what, change, holder, delay, ownReads) => {
    vi.useFakeTimers();
    const getCertificate = vi.fn(async () => ({ certificateId: 12 }));
    const wallet = { address, methods: { getCertificate } };
    TestBed.configureTestingModule({ providers: [provideZerlin({ getWalletInstance: async () => wallet })] });
    const reader = TestBed.inject(CertificateReader);
    await reader.readAhead(link);
    getCertificate.mockClear();
    wallet.address = holder;
    vi.advanceTimersByTime(delay);

    await reader.read({ ...link, ...change });
    expect(getCertificate).toHaveBeenCalledTimes(ownReads);
    await reader.read({ ...link, ...change });
    expect(getCertificate).toHaveBeenCalledTimes(ownReads + 1);
  },
);
