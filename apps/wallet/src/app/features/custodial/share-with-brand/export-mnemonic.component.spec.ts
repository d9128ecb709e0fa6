import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { beforeEach, expect, it, vi } from 'vitest';
import { BrowserService } from '../../../core/platform/browser.service';
import { GenericCustodialService } from '../generic-custodial.service';
import { ExportMnemonicComponent } from './export-mnemonic.component';

const page = 'https://brand.example/wallet?mnemonic=5e';
const generateLinkToCustodialWalletLandingPage = vi.fn();
const openBrowser = vi.fn(async () => undefined);
const dismiss = vi.fn(async () => true);

/** The modal for a certificate on the network "norelle", as its text. */
async function open(name?: string): Promise<HTMLElement> {
  const modal = TestBed.createComponent(ExportMnemonicComponent);
  modal.componentRef.setInput('certificate', { issuer: { identity: { address: '0xbrand', data: { name } } } });
  modal.componentRef.setInput('network', 'norelle');
  await modal.whenStable();
  return modal.nativeElement as HTMLElement;
}

beforeEach(() => {
  vi.clearAllMocks();
  generateLinkToCustodialWalletLandingPage.mockResolvedValue(page);
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService({ lang: 'en-US' }),
      { provide: BrowserService, useValue: { openBrowser } },
      { provide: GenericCustodialService, useValue: { generateLinkToCustodialWalletLandingPage } },
      { provide: ModalController, useValue: { dismiss } },
    ],
  });
  TestBed.inject(TranslateService).setTranslation('en-US', {
    ExportMnemonics: { fromWallet: { description: 'Full access for {{brand}}' } },
  });
});

it('names the brand, and opens its page with the wallet only when the user agrees', async () => {
  expect((await open()).textContent).toContain('Full access for unknown brand');
  const modal = await open('Halden & Roe');
  expect(modal.textContent).toContain('Full access for Halden & Roe');
  expect(generateLinkToCustodialWalletLandingPage).not.toHaveBeenCalled();

  modal.querySelector('ion-button')!.click();

  await vi.waitFor(() => expect(dismiss).toHaveBeenCalledOnce());
  expect(generateLinkToCustodialWalletLandingPage).toHaveBeenCalledExactlyOnceWith('0xbrand', 'norelle');
  expect(openBrowser).toHaveBeenCalledExactlyOnceWith(page);
});

it('stays open when the wallet can’t be handed over, without its loader', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  generateLinkToCustodialWalletLandingPage.mockRejectedValue(new Error('no provider'));
  const toastMessage = vi.spyOn(TestBed.inject(ToasterService), 'toastMessage').mockReturnValue();

  (await open()).querySelector('ion-button')!.click();

  await vi.waitFor(() => expect(toastMessage).toHaveBeenCalledOnce());
  expect(TestBed.inject(LoaderService).loader$.value).toBe(false);
  expect(openBrowser).not.toHaveBeenCalled();
  expect(dismiss).not.toHaveBeenCalled();
});
