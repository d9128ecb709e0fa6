import { TestBed } from '@angular/core/testing';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { beforeEach, expect, it, vi } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { BrowserService } from '../../../core/platform/browser.service';
import { OwnerConsent } from '../../unlock/owner-consent';
import { GenericCustodialService } from '../generic-custodial.service';
import { ExportMnemonicComponent } from './export-mnemonic.component';

const page = 'https://brand.example/wallet?mnemonic=5e';
const generateLinkToCustodialWalletLandingPage = vi.fn();
const isOwnersTap = vi.fn(async () => true);
const openBrowser = vi.fn(async () => undefined);

function open(name?: string) {
  const certificate = { issuer: { identity: { address: '0xbrand', data: { name } } } };
  return renderInModal(ExportMnemonicComponent, { certificate, network: 'norelle' });
}

beforeEach(() => {
  vi.clearAllMocks();
  generateLinkToCustodialWalletLandingPage.mockResolvedValue(page);
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService({ lang: 'en-US' }),
      { provide: OwnerConsent, useValue: { isOwnersTap } },
      { provide: BrowserService, useValue: { openBrowser } },
      { provide: GenericCustodialService, useValue: { generateLinkToCustodialWalletLandingPage } },
    ],
  });
  TestBed.inject(TranslateService).setTranslation('en-US', {
    ExportMnemonics: { fromWallet: { description: 'Full access for {{brand}}' } },
  });
});

it('names the brand, and opens its page with the wallet only when the user agrees', async () => {
  expect((await open()).view.textContent).toContain('Full access for unknown brand');
  const { view, dismiss } = await open('Halden & Roe');
  expect(view.textContent).toContain('Full access for Halden & Roe');
  expect(generateLinkToCustodialWalletLandingPage).not.toHaveBeenCalled();

  view.querySelector('ion-button')!.click();

  await vi.waitFor(() => expect(dismiss).toHaveBeenCalledOnce());
  expect(generateLinkToCustodialWalletLandingPage).toHaveBeenCalledExactlyOnceWith('0xbrand', 'norelle');
  expect(openBrowser).toHaveBeenCalledExactlyOnceWith(page);
});

it('hands nothing over at a tap that comes before the PIN', async () => {
  isOwnersTap.mockResolvedValueOnce(false);
  const { view } = await open();
  const share = view.querySelector('ion-button')!;
  share.click();
  await vi.waitFor(() => expect(isOwnersTap).toHaveResolved());
  expect(generateLinkToCustodialWalletLandingPage).not.toHaveBeenCalled();

  share.click();
  await vi.waitFor(() => expect(openBrowser).toHaveBeenCalledExactlyOnceWith(page));
});

it('stays open when the wallet can’t be handed over, without its loader', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  generateLinkToCustodialWalletLandingPage.mockRejectedValue(new Error('no provider'));
  const toastMessage = vi.spyOn(TestBed.inject(ToasterService), 'toastMessage').mockReturnValue();

  const { view, dismiss } = await open();
  view.querySelector('ion-button')!.click();

  await vi.waitFor(() => expect(toastMessage).toHaveBeenCalledOnce());
  expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  expect(openBrowser).not.toHaveBeenCalled();
  expect(dismiss).not.toHaveBeenCalled();
});
