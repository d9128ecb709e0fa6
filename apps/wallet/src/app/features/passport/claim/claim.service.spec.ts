import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { LoaderService, ToasterService, confirmationTimeout } from '@zerlinprivate/wallet-shared-components/frame';
import { defer } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { PassportSetting, readOf } from '../../../../../test/passport';
import { address } from '../../../../../test/wallets';
import { UserService } from '../../../core/account/user.service';
import { BackupCheckService } from '../../backup/backup-check.service';
import { PendingNftService } from '../../certificates/pending-nft.service';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { PassportService } from '../passport.service';
import { ClaimService } from './claim.service';

describe('ClaimService', () => {
  let setting: PassportSetting;
  let passport: PassportService;
  let hasPinCode: boolean;
  /** What the user was shown, in order. */
  let shown: string[];

  const slide = () => TestBed.inject(ClaimService).claim(async () => shown.push('congratulation'));

  beforeEach(async () => {
    localStorage.clear();
    setting = new PassportSetting();
    hasPinCode = true;
    shown = [];
    const backupCheck = {
      holdReminderDuring: (work: () => Promise<unknown>) => work(),
      displayIfNeededBackUpModal: () => shown.push('reminder'),
    };
    TestBed.configureTestingModule({
      providers: [
        ClaimService,
        provideTranslateService(),
        setting.providers,
        { provide: BackupCheckService, useValue: backupCheck },
        { provide: ErrorHandler, useValue: { handleError: vi.fn() } },
        { provide: IsAuthGuard, useValue: { isAuth: () => shown.push('PIN') } },
        { provide: ToasterService, useValue: { alert: ({ message }: { message: string }) => shown.push(message) } },
        { provide: UserService, useValue: { hasPinCode: defer(async () => hasPinCode) } },
      ],
    });
    passport = TestBed.inject(PassportService);
    await passport.fetchCertificate();
  });

  afterEach(() => void vi.useRealTimers());

  it.each([
    [false, ['congratulation', 'PIN', 'reminder']],
    [true, ['congratulation', 'reminder']],
  ])('with a PIN %s, leads through %j', async (hasPin, steps) => {
    hasPinCode = hasPin;
    await slide();

    expect(shown).toEqual(steps);
    expect(setting.logEvent.mock.calls).toEqual(
      ['onSwipeComplete', 'onSwipeComplete_success'].map((name) => [
        name,
        { certificateId: '12', method: 'requestOwnership' },
      ]),
    );
  });

  it.each([
    ['this wallet', async () => address, ['congratulation', 'reminder']],
    ['a rival', async () => '0x1111111111111111111111111111111111111111', ['CertificateInfos.claimTaken']],
    ['no answer', () => Promise.reject(new Error('down')), ['Error.GenericMessage']],
  ])('after an error, asks the chain for the owner: %s', async (_who, ownerOnChain, told) => {
    setting.request.mockRejectedValue([{ code: 'token.requestable' }]);
    setting.ownerOnChain.mockImplementation(ownerOnChain);
    await slide();

    expect(shown).toEqual(told);
    expect(passport.certificateDisplay()?.isOwner).toBe(told.includes('congratulation'));
    expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  });

  it('stops waiting for a slow chain, and then waits for the same transaction again', async () => {
    vi.useFakeTimers();
    let mine!: (receipt: unknown) => void;
    setting.request.mockReturnValue(new Promise((resolve) => (mine = resolve)));
    await Promise.all([slide(), vi.advanceTimersByTimeAsync(confirmationTimeout)]);
    expect(shown).toEqual(['CertificateInfos.claimUnconfirmed']);

    const second = slide();
    mine({});
    await second;
    expect(shown).toContain('congratulation');
    expect(setting.request).toHaveBeenCalledOnce();
  });

  it.each([
    ['refuses', async () => ({ success: false, nmpError: 'closed' }), 'Error.GenericMessageWithDetails'],
    ['does not answer', () => Promise.reject(new Error('Request failed')), 'Error.GenericMessage'],
  ])('stores no pending claim when the issuer %s', async (_what, reply, message) => {
    const customAttributes = [{ type: 'deferred_claim', value: 'brand.example' }];
    setting.read.mockResolvedValue(readOf({ data: { customAttributes } }));
    await passport.fetchCertificate();
    vi.spyOn(TestBed.inject(PendingNftService), 'deferredClaim').mockImplementation(reply);
    await slide();

    expect(shown).toEqual([message]);
    expect(passport.isClaimed()).toBe(false);
    expect(setting.request).not.toHaveBeenCalled();
  });
});
