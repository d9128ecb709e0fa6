import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { AlertOptions } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { confirmationTimeout } from '@zerlinprivate/wallet-shared-components/confirmation';
import { Interruptions, LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { BehaviorSubject } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { PassportSetting, readOf } from '../../../../../test/passport';
import { address, otherAddress } from '../../../../../test/wallets';
import { UserService } from '../../../core/account/user.service';
import { BackupCheckService } from '../../backup/backup-check.service';
import type { ImportOutcome } from '../../backup/restore-cloud/import-popover.component';
import { ConfirmedTransfersService } from '../../certificates/owned/confirmed-transfers.service';
import { PendingNftService } from '../../certificates/promised/pending-nft.service';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { PassportService } from '../passport.service';
import { ClaimService } from './claim.service';

describe('ClaimService', () => {
  let setting: PassportSetting;
  let passport: PassportService;
  let hasPinCode: boolean;
  let importing: ImportOutcome;
  /** The chain type that the lists show. The certificate is on a main network. */
  let chainType: BehaviorSubject<string>;
  /** What the user was shown, in order. */
  let shown: string[];

  const touch = () => TestBed.inject(ClaimService).prepare();
  const slide = () => {
    touch();
    return TestBed.inject(ClaimService).claim(async () => shown.push('congratulation'));
  };

  beforeEach(async () => {
    localStorage.clear();
    setting = new PassportSetting();
    hasPinCode = true;
    importing = undefined;
    chainType = new BehaviorSubject('testnet');
    shown = [];
    const alert = ({ header = '', message }: AlertOptions) => shown.push(`${header}${message}`);
    const backupCheck = {
      displayIfNeededBackUpModal: () => shown.push('reminder'),
      offerImportBeforeClaim: async () => importing,
    };
    TestBed.configureTestingModule({
      providers: [
        ClaimService,
        provideTranslateService(),
        setting.providers,
        { provide: BackupCheckService, useValue: backupCheck },
        { provide: ErrorHandler, useValue: { handleError: vi.fn() } },
        { provide: IsAuthGuard, useValue: { choosePinIfNone: async () => hasPinCode || shown.push('PIN') } },
        { provide: ToasterService, useValue: { alert } },
        {
          provide: UserService,
          useValue: { $chainType: { get: () => chainType, set: (it: string) => chainType.next(it) } },
        },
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
    expect(chainType.value).toBe('mainnet');
    expect(setting.logEvent.mock.calls).toEqual(
      ['onSwipeComplete', 'onSwipeComplete_success'].map((name) => [
        name,
        { certificateId: '12', method: 'requestOwnership' },
      ]),
    );
  });

  it('holds links back until its page is left, on top of which it asks for neither a PIN nor a backup', async () => {
    hasPinCode = false;
    const interruptions = TestBed.inject(Interruptions);
    setting.request.mockImplementation(async () => {
      expect(interruptions.areHeld).toBe(true);
      setting.currentRoute.next('/bag');
      await interruptions.allowed();
    });
    await slide();
    expect(shown).toEqual(['congratulation']);
  });

  it.each<[string, ImportOutcome, string, string[]]>([
    ['which the old wallet then gets', 'imported', otherAddress, ['congratulation', 'reminder']],
    ['which the old wallet owns already', 'imported', address, []],
    ['which is left for another slide if the import fails', 'failed', otherAddress, []],
  ])('offers an import before a claim, %s', async (_what, outcome, owner, steps) => {
    importing = outcome;
    setting.ownerOnChain.mockResolvedValue(owner);
    await slide();

    expect(shown).toEqual(steps);
    expect(setting.request).toHaveBeenCalledTimes(steps.length ? 1 : 0);
    expect(passport.certificateDisplay()?.isOwner).toBe(outcome === 'imported');
  });

  it.each([
    ['this wallet', async () => address, ['congratulation', 'reminder']],
    ['a rival', async () => '0x1111111111111111111111111111111111111111', ['CertificateInfos.claimTaken']],
    ['no answer', () => Promise.reject(new Error('down')), ['Generic.checkConnection']],
    ['the same one as before', async () => otherAddress, ['Error.GenericMessage']],
    ['an owner with a newer code', async () => otherAddress, ['CertificateInfos.codeReplaced']],
  ])('after an error, asks the chain for the owner: %s', async (who, ownerOnChain, told) => {
    setting.isReplaced.mockResolvedValue(who === 'an owner with a newer code');
    setting.request.mockRejectedValue([{ code: 'token.requestable' }]);
    setting.ownerOnChain.mockImplementation(ownerOnChain);
    await slide();

    expect(shown).toEqual(told);
    expect(passport.certificateDisplay()?.isOwner).toBe(told.includes('congratulation'));
    expect(chainType.value).toBe(told.includes('congratulation') ? 'mainnet' : 'testnet');
    expect(TestBed.inject(LoaderService).isVisible).toBe(false);
  });

  const set = async () => true;
  const silent = () => new Promise<never>(() => undefined);
  const failing = () => Promise.reject(new Error('500'));

  it.each<[string, 'isMissing' | 'isStolen', () => Promise<boolean>, string[]]>([
    ['was declared missing meanwhile', 'isMissing', set, ['CertificateInfos.certificateDeclareAsMissing']],
    ['was declared stolen meanwhile', 'isStolen', set, ['CertificateInfos.certificateDeclareAsStolen']],
    ['may be stolen, for all that a silent node tells,', 'isStolen', silent, []],
    ['may be stolen, for all that a failing node tells,', 'isStolen', failing, []],
  ])('a product that %s is claimed after the warnings %j', async (_what, flag, answer, warnings) => {
    vi.useFakeTimers();
    setting[flag].mockImplementation(answer);
    setting.request.mockImplementation(async (_id, _passphrase, beforeSending) => beforeSending?.());

    for (const warning of warnings) {
      await slide();
      expect(shown.splice(0)).toEqual([warning]);
      expect(passport.certificateDisplay()?.isOwner).toBe(false);
    }
    await Promise.all([slide(), vi.advanceTimersByTimeAsync(1000)]);
    expect(shown).toEqual(['congratulation', 'reminder']);
  });

  it('asks the chain while the user slides, and not again for the claim', async () => {
    setting.isStolen.mockClear();
    touch();
    await vi.waitFor(() => expect(setting.prepareRequest.mock.calls).toEqual([[12, 'abc']]));
    setting.request.mockImplementation(async (_id, _passphrase, beforeSending) => beforeSending?.());
    await slide();

    expect(setting.isStolen).toHaveBeenCalledOnce();
    expect(shown).toEqual(['congratulation', 'reminder']);
  });

  it('warns of a stolen product, however long the user thinks about an import before the claim', async () => {
    vi.useFakeTimers();
    setting.isStolen.mockResolvedValue(true);
    setting.request.mockImplementation(async (_id, _passphrase, beforeSending) => beforeSending?.());
    vi.spyOn(TestBed.inject(BackupCheckService), 'offerImportBeforeClaim').mockImplementation(async () => {
      await vi.advanceTimersByTimeAsync(60_000);
      return undefined;
    });

    await slide();

    expect(shown).toEqual(['CertificateInfos.certificateDeclareAsStolen']);
  });

  it('warns of a stolen product before its brand’s server is asked', async () => {
    const customAttributes = [{ type: 'deferred_claim', value: 'brand.example' }];
    setting.read.mockResolvedValue(readOf({ data: { customAttributes } }));
    await passport.fetchCertificate();
    const ask = vi.spyOn(TestBed.inject(PendingNftService), 'deferredClaim').mockResolvedValue({ success: true });
    setting.isStolen.mockResolvedValue(true);

    await slide();
    expect(shown.splice(0)).toEqual(['CertificateInfos.certificateDeclareAsStolen']);
    expect(ask).not.toHaveBeenCalled();
    await slide();
    expect(shown).toContain('congratulation');
  });

  it.each([
    ['follows a redirect that a later read has found, and claims nothing', true, 'link'],
    ['does not follow that of a forger', false, 'congratulation'],
  ])('%s', async (_what, isAuthentic, outcome) => {
    setting.openCertificate.mockImplementation(async () => void shown.push('link'));
    const externalContents = [{ type: 'authRedirectTo', url: 'https://brand.example/own' }];
    setting.read.mockResolvedValue(readOf({ isAuthentic, data: { externalContents } }));
    await passport.fetchCertificate();

    await slide();

    expect(shown[0]).toBe(outcome);
    expect(setting.request).toHaveBeenCalledTimes(isAuthentic ? 0 : 1);
  });

  it.each([
    ['names the product', true, 'CorsoError.GenericMessage'],
    ['does not show a name that may ask for the recovery phrase', false, 'Error.GenericMessage'],
  ])('over another page, a failure %s', async (_what, isGenuine, told) => {
    const issuer = { identity: { address }, isIdentityAuthentic: true, isIdentityVerified: isGenuine };
    setting.read.mockResolvedValue({ ...readOf(), issuer } as CertificateSummary);
    await passport.fetchCertificate();
    setting.request.mockImplementation(async () => {
      setting.currentRoute.next('/bag');
      throw new Error('refused');
    });

    await slide();

    expect(shown).toEqual([told]);
  });

  it('stops waiting for a slow chain, and then waits for the same transaction again', async () => {
    vi.useFakeTimers();
    let mine!: (receipt: unknown) => void;
    setting.request.mockReturnValue(new Promise((resolve) => (mine = resolve)));
    await Promise.all([slide(), vi.advanceTimersByTimeAsync(confirmationTimeout)]);
    expect(shown).toEqual(['CertificateInfos.claimUnconfirmed']);
    const transfers = TestBed.inject(ConfirmedTransfersService);
    expect(transfers.hasUnconfirmedClaim).toBe(true); // an import would lose the certificate

    const second = slide();
    mine({});
    await second;
    expect(shown).toContain('congratulation');
    expect(transfers.hasUnconfirmedClaim).toBe(false);
    expect(setting.request).toHaveBeenCalledOnce();
  });

  describe('for a certificate that its issuer transfers', () => {
    const accepted = { success: true };
    const refused = { success: false, nmpError: 'closed' };
    const rival = '0x1111111111111111111111111111111111111111';

    it.each([
      ['accepts', [accepted], otherAddress, 'congratulation'],
      ['accepts, but the reply gets lost', ['lost', accepted], otherAddress, 'congratulation'],
      ['has made the transfer, but the replies get lost', ['lost', 'lost'], address, 'congratulation'],
      ['has made the transfer, and refuses another', ['lost', refused], address, 'congratulation'],
      ['refuses', [refused], otherAddress, 'Error.GenericMessageWithDetails'],
      ['is a forger, whose code could be a request for the phrase', [refused], otherAddress, 'Error.GenericMessage'],
      ['may have made the transfer', ['lost', refused], otherAddress, 'CertificateInfos.claimUnconfirmed'],
      ['does not answer', ['lost', 'lost'], otherAddress, 'CertificateInfos.claimUnconfirmed'],
      ['does not answer, and nor does the chain', ['lost', 'lost'], '', 'Generic.checkConnection'],
      ['has given it to a rival', ['lost', 'lost'], rival, 'CertificateInfos.claimTaken'],
    ])('tells the truth when the issuer %s', async (_what, replies, owner, told) => {
      const customAttributes = [{ type: 'deferred_claim', value: 'brand.example' }];
      const isVerified = told !== 'Error.GenericMessage';
      const issuer = { identity: { address }, isIdentityAuthentic: true, isIdentityVerified: isVerified };
      setting.read.mockResolvedValue({ ...readOf({ data: { customAttributes } }), issuer } as CertificateSummary);
      await passport.fetchCertificate();
      if (owner) setting.ownerOnChain.mockResolvedValue(owner);
      else setting.ownerOnChain.mockRejectedValue(new Error('down'));
      const deferredClaim = vi.spyOn(TestBed.inject(PendingNftService), 'deferredClaim');
      for (const reply of replies) {
        if (typeof reply === 'string') deferredClaim.mockRejectedValueOnce(new Error('Request failed'));
        else deferredClaim.mockResolvedValueOnce(reply);
      }
      await slide();

      expect(shown[0]).toBe(told);
      expect(passport.isClaimed()).toBe(replies.includes(accepted));
      const isUnconfirmed = told === 'CertificateInfos.claimUnconfirmed';
      expect(TestBed.inject(ConfirmedTransfersService).hasUnconfirmedClaim).toBe(isUnconfirmed);
      expect(chainType.value).toBe(told === 'congratulation' ? 'mainnet' : 'testnet');
      expect(setting.request).not.toHaveBeenCalled();

      if (!isUnconfirmed) return;
      deferredClaim.mockResolvedValue(refused); // as the issuer may do since it has accepted the first
      await slide();
      expect(TestBed.inject(ConfirmedTransfersService).hasUnconfirmedClaim).toBe(true);
    });
  });
});
