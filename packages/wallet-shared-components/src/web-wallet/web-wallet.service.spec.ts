import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import type { ZerlinWallet } from '@zerlin/zerlinjs';
import { afterEach, expect, it, vi } from 'vitest';
import { mockFactoryV2 } from '../display/samples';
import { confirmationTimeout } from '../services/confirmation-timeout';
import { ToasterService } from '../services/toaster.service';
import { WebWalletService } from './web-wallet.service';

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

function create() {
  TestBed.configureTestingModule({ providers: [provideTranslateService(), WebWalletService] });
  vi.spyOn(console, 'warn').mockReturnValue();
  const tellFailure = vi.spyOn(TestBed.inject(ToasterService), 'toastMessage').mockReturnValue();
  return { webWallet: TestBed.inject(WebWalletService), tellFailure };
}

it.each([
  ['https://brand.example', true],
  ['mailto:care@brand.example', true],
  [' java\nscript:alert(1)', false],
  ['data:text/html,<script>alert(1)</script>', false],
])('the address %j is opened: %s', (url, isOpened) => {
  const { webWallet, tellFailure } = create();
  const open = vi.spyOn(window, 'open').mockReturnValue(null);

  webWallet.openBrowser(url);

  expect(open).toHaveBeenCalledTimes(isOpened ? 1 : 0);
  expect(tellFailure).toHaveBeenCalledTimes(isOpened ? 0 : 1);
});

it.each([
  ['of its owner', { owner: { ...mockFactoryV2.owner!, isOwner: true } }, 'sesame'],
  ['of an unknown owner', { owner: undefined }, 'sesame'],
  ['that can’t be claimed', { isRequestable: false }, 'sesame'],
  ['without its passphrase', {}, ''],
])('a certificate %s is not requested', async (_, changes, passphrase) => {
  const { webWallet } = create();
  const requestCertificateOwnership = vi.fn();
  const owner = { ...mockFactoryV2.owner!, isOwner: false };
  const loading = vi.fn();
  webWallet.loading.subscribe(loading);
  Object.assign(webWallet, {
    wallet: { methods: { requestCertificateOwnership } } as unknown as ZerlinWallet,
    certSummary: { ...mockFactoryV2, owner, isRequestable: true, ...changes },
    passphrase,
  });

  await webWallet.requestOwnership();

  expect(requestCertificateOwnership).not.toHaveBeenCalled();
  expect(loading).not.toHaveBeenCalled();
});

it('claims for the wallet of the moment, also while the claim for an earlier one is pending', async () => {
  vi.useFakeTimers();
  const { webWallet } = create();
  vi.spyOn(webWallet, 'requestOwnershipFailedModal').mockResolvedValue();
  const owner = { ...mockFactoryV2.owner!, isOwner: false };
  const request = vi.fn(() => new Promise<never>(() => undefined));
  const walletOf = (address: string) =>
    ({ address, methods: { requestCertificateOwnership: request } }) as unknown as ZerlinWallet;
  Object.assign(webWallet, { certSummary: { ...mockFactoryV2, owner, isRequestable: true }, passphrase: 'sesame' });

  const requests = [];
  for (const address of ['0xa', '0xa', '0xb']) {
    webWallet.wallet = walletOf(address);
    void webWallet.requestOwnership();
    await vi.advanceTimersByTimeAsync(confirmationTimeout);
    requests.push(request.mock.calls.length);
  }
  expect(requests).toEqual([1, 1, 2]);
});
