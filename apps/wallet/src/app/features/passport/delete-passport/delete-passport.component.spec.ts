import { TestBed } from '@angular/core/testing';
import { ModalController } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { expect, it, vi } from 'vitest';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { DeletePassportComponent } from './delete-passport.component';

it.each([
  ['destroys the certificate on its own network', 'confirm', async () => undefined],
  ['closes all the same when that fails', 'confirm', () => Promise.reject(new Error('not the owner'))],
  ['destroys nothing without a confirmation', 'cancel', undefined],
])('%s', async (_, button, destroyCertificate) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const destroy = vi.fn(destroyCertificate);
  const getWalletInstance = vi.fn(async () => ({ methods: { destroyCertificate: destroy } }));
  const dismiss = vi.fn(async () => true);
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: ModalController, useValue: { dismiss } },
      { provide: ZerlinService, useValue: { getWalletInstance } },
    ],
  });
  const modal = TestBed.createComponent(DeletePassportComponent);
  modal.componentRef.setInput('certificateId', '12');
  modal.componentRef.setInput('network', 'norelle');
  await modal.whenStable();

  const buttons = [...(modal.nativeElement as HTMLElement).querySelectorAll('ion-button')];
  buttons.find(({ textContent }) => textContent.includes(`DeletePassport.${button}`))!.click();

  await vi.waitFor(() => expect(dismiss).toHaveBeenCalledExactlyOnceWith());
  expect(getWalletInstance.mock.calls).toEqual(destroyCertificate ? [['norelle']] : []);
  expect(destroy.mock.calls).toEqual(destroyCertificate ? [['12']] : []);
  expect(TestBed.inject(LoaderService).loader$.value).toBe(false);
});
