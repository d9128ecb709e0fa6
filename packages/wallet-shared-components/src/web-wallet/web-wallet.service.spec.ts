import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';
import type { ZerlinWallet } from '@zerlin/zerlinjs';
import { UnreachableError } from '@zerlin/zerlinjs/unreachable';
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
  TestBed.configureTestingModule({
    providers: [provideIonicAngular({ animated: false }), provideTranslateService(), WebWalletService],
  });
  vi.spyOn(console, 'warn').mockReturnValue();
  document.execCommand = () => true; // jsdom has none
  const shown: string[] = [];
  const toaster = TestBed.inject(ToasterService);
  toaster.alert$.subscribe(({ message }) => shown.push(String(message)));
  vi.spyOn(toaster, 'toastMessage').mockImplementation((message) => void shown.push(message));
  return { webWallet: TestBed.inject(WebWalletService), shown };
}

it.each([
  ['https://brand.example', true],
  ['mailto:care@brand.example', true],
  ['//brand.example', true],
  ['brand.example/care', false],
  [' java\nscript:alert(1)', false],
  ['data:text/html,<script>alert(1)</script>', false],
])('the address %j is opened: %s', (url, isOpened) => {
  const { webWallet, shown } = create();
  const open = vi.spyOn(window, 'open').mockReturnValue(null);

  webWallet.openBrowser(url);

  expect(open).toHaveBeenCalledTimes(isOpened ? 1 : 0);
  expect(shown).toHaveLength(isOpened ? 0 : 1);
});

it('tells of an address that the browser refuses', () => {
  const { webWallet, shown } = create();
  vi.spyOn(window, 'open').mockImplementation(() => {
    throw new DOMException('Unable to open a window with an invalid URL', 'SyntaxError');
  });

  webWallet.openBrowser('tel://+41 22 731 00 00');

  expect(shown).toHaveLength(1);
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

const [refusal, silence] = [() => Promise.reject(new Error('refused')), () => new Promise<never>(() => undefined)];

it.each([
  ['a refusal', refusal, '0xB0', 'failure'],
  ['a lost receipt', refusal, '0xAa', 'success'],
  ['a slow chain', silence, '0xB0', 'CertificateInfos.claimUnconfirmed'],
  ['a receipt that does not come', silence, '0xAa', 'success'],
])('after %s, a claim ends as the chain says', async (_, requestCertificateOwnership, owner, result) => {
  vi.useFakeTimers();
  const { webWallet, shown } = create();
  vi.spyOn(webWallet, 'requestOwnershipSuccessModal').mockImplementation(async () => void shown.push('success'));
  vi.spyOn(webWallet, 'requestOwnershipFailedModal').mockImplementation(async () => void shown.push('failure'));
  const smartAssetContract = { methods: { ownerOf: () => ({ call: async () => owner }) } };
  Object.assign(webWallet, {
    wallet: { address: '0xAa', contracts: { smartAssetContract }, methods: { requestCertificateOwnership } },
    certSummary: { ...mockFactoryV2, owner: { ...mockFactoryV2.owner!, isOwner: false }, isRequestable: true },
    passphrase: 'sesame',
  });

  const request = webWallet.requestOwnership();
  await vi.advanceTimersByTimeAsync(confirmationTimeout);
  await request;
  expect(shown).toEqual([result]);
});

it.each([
  ['a refusal', refusal, [{ pending: true }], 'Error.GenericMessage'],
  ['a refusal of what was accepted elsewhere', refusal, [{ pending: false }], undefined],
  ['a refusal of what was refused elsewhere', refusal, [], 'Error.GenericMessage'],
  ['an outage', () => Promise.reject(new UnreachableError()), [{ pending: true }], 'Generic.checkConnection'],
  ['a slow chain', silence, [{ pending: true }], 'CertificateEvents.unconfirmed'],
])('after %s, an event is accepted if the chain says so', async (_, acceptZerlinEvent, events, message) => {
  vi.useFakeTimers();
  const { webWallet, shown } = create();
  const zerlinEvents = events.map((event) => ({ zerlinEventId: 3, ...event }));
  const getCertificate = async () => ({ events: { zerlinEvents } });
  Object.assign(webWallet, { wallet: { methods: { acceptZerlinEvent, getCertificate } }, certSummary: mockFactoryV2 });

  const answered = webWallet.acceptEvent([3, 0]);
  await vi.advanceTimersByTimeAsync(confirmationTimeout);
  expect(await answered).toBe(!message);
  expect(shown).toEqual(message ? [message] : []);
});

it.each([
  [true, 'walletActionButtons.linkCopied'],
  [false, 'Error.GenericMessage'],
])('tells by its own toast whether a link was copied: %s', async (isCopied, message) => {
  const { webWallet } = create();
  document.execCommand = () => isCopied;

  await webWallet.shareLink('', '', 'https://links.example/1');
  const toasts = [...document.querySelectorAll('ion-toast')];
  expect(toasts.map((toast) => toast.message)).toEqual([message]);
  await toasts[0]!.dismiss();
});

it('gives the owner the last links again, but not a transfer that was copied', async () => {
  const { webWallet } = create();
  let count = 0;
  const createLink = async () => ({ passphrase: '', link: `https://links.example/${++count}` });
  const methods = {
    createCertificateProofLink: createLink,
    createCertificateRequestOwnershipLink: createLink,
  };
  const passphrases = { isPassphraseCurrent: async () => true };
  const configuration = { networkName: 'mainnet' };
  const wallet = { address: '0xa', configuration, methods, passphrases } as unknown as ZerlinWallet;
  Object.assign(webWallet, { wallet, certSummary: mockFactoryV2 });
  const open = async () => [
    (await webWallet.createCertificateProofLink()).link,
    (await webWallet.createCertificateRequestOwnershipLink()).link,
  ];

  const [proof, transfer] = await open();
  expect(await open()).toEqual([proof, transfer]);
  for (const link of [proof!, transfer!]) await webWallet.shareLink('', '', link);
  expect(await open()).toEqual([proof, expect.not.stringMatching(`^${transfer!}$`)]);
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
