import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { expect, it, vi } from 'vitest';
import { renderInModal } from '../../../../../test/dialogs';
import { provideZerlin } from '../../../../../test/zerlin';
import { DeletePassportComponent } from './delete-passport.component';

it.each([
  ['destroys the certificate on its own network', 'confirm', async () => undefined, true, 0],
  ['shows an error when that fails', 'confirm', () => Promise.reject(new Error('not the owner')), undefined, 1],
  ['destroys nothing without a confirmation', 'cancel', undefined, undefined, 0],
])('%s', async (_, button, destroyCertificate, answer, toasts) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const destroy = vi.fn(destroyCertificate);
  const getWalletInstance = vi.fn(async () => ({ methods: { destroyCertificate: destroy } }));
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), provideZerlin({ getWalletInstance })],
  });
  const toastMessage = vi.spyOn(TestBed.inject(ToasterService), 'toastMessage');
  const { view, dismiss } = await renderInModal(DeletePassportComponent, { certificateId: '12', network: 'norelle' });

  const buttons = [...view.querySelectorAll('ion-button')];
  const chosen = buttons.find(({ textContent }) => textContent.includes(`DeletePassport.${button}`))!;
  chosen.click();
  if (destroyCertificate) chosen.click(); // a double tap sends one transaction

  await vi.waitFor(() => expect(dismiss).toHaveBeenCalledExactlyOnceWith(answer, undefined));
  expect(getWalletInstance.mock.calls).toEqual(destroyCertificate ? [['norelle']] : []);
  expect(destroy.mock.calls).toEqual(destroyCertificate ? [['12']] : []);
  expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  expect(toastMessage).toHaveBeenCalledTimes(toasts);
});
