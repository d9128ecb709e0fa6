import { provideHttpClient } from '@angular/common/http';
import { TestBed, type ComponentFixture } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap, provideRouter } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components';
import { ReplaySubject, of } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { provideZerlin } from '../../../../../test/zerlin';
import { UserService } from '../../../core/account/user.service';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { ZerlinCustodialService } from '../zerlin-custodial.service';
import { ExportMnemonicHomeComponent } from './export-mnemonic-home.component';

const handOver = vi.fn(async () => ({ address: '0xa' }));
let $address: ReplaySubject<string>;
let alert: ReturnType<typeof vi.spyOn>;
let page: ComponentFixture<ExportMnemonicHomeComponent>;

/** The user taps "Connect" while the phone is offline and the wallet has not opened yet. */
beforeEach(async () => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  $address = new ReplaySubject(1);
  const queryParamMap = of(convertToParamMap({ jwt: 'a.b.c', address: '0xa' }));
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideRouter([]),
      provideTranslateService(),
      { provide: ActivatedRoute, useValue: { queryParamMap } },
      { provide: UserService, useValue: { getMnemonic: () => of('some words') } },
      { provide: ZerlinCustodialService, useValue: { exportMnemonicToZerlinCustodial: handOver } },
      { provide: IsAuthGuard, useValue: { isAuth: async () => true } },
      provideZerlin({ $address }),
    ],
  });
  alert = vi.spyOn(TestBed.inject(ToasterService), 'alert');
  page = TestBed.createComponent(ExportMnemonicHomeComponent);
  await vi.advanceTimersByTimeAsync(0);
  (page.nativeElement as HTMLElement).querySelector('ion-button')!.click();
});
afterEach(() => void vi.useRealTimers());

it.each([5000, 60_000])('hands nothing over once the user has left, and says nothing: after %i ms', async (time) => {
  page.destroy();
  await vi.advanceTimersByTimeAsync(time);
  $address.next('0xa');
  await vi.advanceTimersByTimeAsync(60_000);
  expect(handOver).not.toHaveBeenCalled();
  expect(alert).not.toHaveBeenCalled();
});

it('does not let the user wait forever for the wallet', async () => {
  await vi.advanceTimersByTimeAsync(30_000);
  expect(alert).toHaveBeenCalledOnce();
  expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  $address.next('0xa');
  await vi.advanceTimersByTimeAsync(0);
  expect(handOver).not.toHaveBeenCalled();
});

it('refuses a link for another wallet once, though the user tapped before the wallet had opened', async () => {
  $address.next('0xb');
  await vi.advanceTimersByTimeAsync(60_000);

  expect(alert.mock.calls).toMatchObject([[{ message: 'ExportMnemonics.notRightWallet.description' }]]);
  expect(handOver).not.toHaveBeenCalled();
});
