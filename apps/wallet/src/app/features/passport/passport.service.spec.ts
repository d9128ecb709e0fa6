import { TestBed } from '@angular/core/testing';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { UnconfirmedError, UnreachableError } from '@zerlin/zerlinjs/unreachable';
import { Events } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { PassportSetting, readOf } from '../../../../test/passport';
import { address, otherAddress } from '../../../../test/wallets';
import { ZerlinService } from '../../core/account/zerlin.service';
import { WhatPlatformService } from '../../core/platform/what-platform.service';
import { IssuerApprovals } from '../certificates/brands/issuer-approvals';
import { PendingNftService } from '../certificates/promised/pending-nft.service';
import { PassportService } from './passport.service';

describe('PassportService', () => {
  let setting: PassportSetting;
  let passport: PassportService;

  beforeEach(() => {
    localStorage.clear();
    setting = new PassportSetting();
    TestBed.configureTestingModule({ providers: setting.providers });
    passport = TestBed.inject(PassportService);
  });

  async function read(certificate: CertificateSummary): Promise<void> {
    setting.read.mockResolvedValueOnce(certificate);
    await passport.fetchCertificate();
  }

  it('shows the latest read, whichever ends last', async () => {
    let endFirst!: (certificate: CertificateSummary) => void;
    setting.read.mockReturnValueOnce(new Promise((resolve) => (endFirst = resolve)));
    const first = passport.fetchCertificate();
    await read(readOf({ owner: address }));
    endFirst(readOf());
    await first;

    expect(passport.certificateDisplay()?.isOwner).toBe(true);
  });

  it('shows at once what the check of its link has read', () => {
    setting.takeReadAhead.mockReturnValueOnce({ certificate: readOf() });
    void passport.fetchCertificate();

    expect(passport.certificateDisplay()?.name).toBe('Corso');
    expect(setting.read).not.toHaveBeenCalled();
  });

  it.each<[string, () => Promise<CertificateSummary>, isOwner?: boolean]>([
    ['as the read tells', async () => readOf(), false],
    ['unknown if the read can’t tell', async () => ({ ...readOf(), owner: undefined })],
    ['unknown if there is no read', () => Promise.reject(new Error('No network'))],
  ])('opens an own product with what the phone knows, and then its owner is %s', async (_what, read, isOwner) => {
    let go!: () => void;
    const reading = new Promise<void>((resolve) => (go = resolve)).then(read);
    setting.takeReadAhead.mockReturnValueOnce({ certificate: readOf({ owner: address }), reading });
    const fetching = passport.fetchCertificate();
    expect(passport.certificate()).toMatchObject({ content: { data: { name: 'Corso' } }, owner: { isOwner: true } });

    go();
    await fetching;

    expect(passport.certificateDisplay()?.name).toBe('Corso');
    expect(passport.certificate()?.owner?.isOwner).toBe(isOwner);
    expect(setting.read).not.toHaveBeenCalled();
  });

  it('a wallet that does not open is not taken for a transaction that may still succeed', async () => {
    vi.spyOn(TestBed.inject(ZerlinService), 'waitForWallet').mockRejectedValue(new UnconfirmedError());

    await expect(passport.withWallet(vi.fn())).rejects.toBeInstanceOf(UnreachableError);
  });

  it('fails while nothing can be shown, and keeps what it shows through a read with fewer parts', async () => {
    await read({ certificateId: 12 });
    expect(passport.hasFailed()).toBe(true);

    await read(readOf());
    await read({ ...readOf(), owner: undefined });
    expect(passport.hasFailed()).toBe(false);
    expect(passport.certificate()?.owner).toBeDefined();
  });

  it.each([
    ['stays so while nothing new can be read', true],
    ['does not stay so once the brand has lost its approval', false],
  ])('what was found genuine %s', async (_, isApproved) => {
    const checks = { isIdentityAuthentic: true, isIdentityVerified: true };
    const issuer = { ...checks, identity: { address, data: {}, isAuthentic: true, isApproved: true } };
    await read({ ...readOf(), issuer });
    const unread = { data: undefined, isAuthentic: false, isUnchecked: true };
    const identity = { address, ...unread, isApproved };
    await read({
      certificateId: 12,
      content: { ...unread, isRawAuthentic: false },
      issuer: { isIdentityAuthentic: false, isIdentityVerified: isApproved, identity },
    });

    expect(passport.certificateDisplay()).toMatchObject({ name: 'Corso', isCertificateValid: isApproved });
  });

  it('logs the screen for each read, also when the content can’t be read', async () => {
    await read({ ...readOf(), content: undefined });

    const params = { certificateId: '12', method: 'requestOwnership', isRequestable: true, isOwner: false };
    expect(setting.logScreen.mock.calls).toEqual([['product-detail', params]]);
  });

  it('is not undone after a claim by a read that still names the former owner', async () => {
    await read(readOf());
    passport.markAsOwned(address);
    await read({ ...readOf(), isRequestable: false });

    expect(passport.certificateDisplay()?.isOwner).toBe(true);
  });

  it.each([
    ['shows', { isApproved: true }, true],
    ['does not show', { isApproved: false }, false],
    ['will ask the chain about', { isApproved: false, isApprovalUnchecked: true }, undefined],
  ])('after a claim the collection %s the pictures of a brand that is %o', async (_does, approval, isApproved) => {
    const identity = { address: otherAddress, isAuthentic: true, ...approval };
    await read({ ...readOf(), issuer: { identity, isIdentityAuthentic: true, isIdentityVerified: true } });
    passport.markAsOwned(address);
    await firstValueFrom(TestBed.inject(IssuerApprovals).$answers);

    expect(TestBed.inject(IssuerApprovals).isApproved('polygon', otherAddress)).toBe(isApproved);
  });

  it('does not take the pending claim of the same id on another network for its own', async () => {
    TestBed.inject(PendingNftService).addPendingNft('mainnet', { ...readOf(), network: 'norelle' });
    await read(readOf());
    expect(passport.isClaimed()).toBe(false);

    passport.markAsPending();
    await read(readOf());
    expect(passport.isClaimed()).toBe(true);
  });

  it.each([true, false])('can’t be claimed again once it is promised, if that was checked: %s', async (isAuthentic) => {
    TestBed.inject(PendingNftService).addPendingNft('mainnet', { ...readOf({ isAuthentic }), network: 'polygon' });
    await read(readOf());

    expect(passport.isClaimed()).toBe(isAuthentic);
  });

  it('can be claimed again once the chain names a new owner after the promise', async () => {
    await read(readOf());
    passport.markAsPending();
    await vi.waitFor(() => expect(setting.ownerOnChain).toHaveBeenCalled());
    await read(readOf());
    expect(passport.isClaimed()).toBe(true);

    setting.ownerOnChain.mockResolvedValue('0x1111111111111111111111111111111111111111');
    await read(readOf());
    await vi.waitFor(() => expect(passport.isClaimed()).toBe(false));
  });

  it('reads again when its own certificate arrives, which ends a pending claim', async () => {
    await read(readOf());
    passport.markAsPending();
    expect(passport.isClaimed()).toBe(true);

    setting.read.mockClear().mockResolvedValue(readOf({ owner: address }));
    for (const _tokenId of ['13', '12']) setting.transfersIn.next({ returnValues: { _tokenId }, network: 'polygon' });

    await vi.waitFor(() => expect(passport.isClaimed()).toBe(false));
    expect(setting.read).toHaveBeenCalledOnce();
  });

  it.each([
    ['12', 'polygon', 1],
    ['12', 'mainnet', 0],
    ['13', 'polygon', 0],
  ])('after certificate %s has left on %s, goes to the collection %i times', (_tokenId, network, times) => {
    TestBed.inject(Events).publish('TransferFrom', { returnValues: { _tokenId }, network });
    expect(setting.navigateRoot).toHaveBeenCalledTimes(times);
  });

  it('leaves the user on the page that covers it when its certificate has left, and closes on return', () => {
    setting.currentRoute.next('/backup-words');
    TestBed.inject(Events).publish('TransferFrom', { returnValues: { _tokenId: '12' }, network: 'polygon' });
    expect(setting.navigateRoot).not.toHaveBeenCalled();

    setting.currentRoute.next('/');
    expect(setting.navigateRoot).toHaveBeenCalledOnce();
  });

  it.each([
    ['the iPhone app', true, false, 2],
    ['the web edition on an iPhone', true, true, 1],
    ['Android', false, false, 1],
  ])('keeps augmented reality only where it opens: %s', async (_where, isIOS, isPWA, count) => {
    Object.assign(TestBed.inject(WhatPlatformService), { isIOS: () => isIOS, isPWA: () => isPWA });
    await read(readOf({ data: { medias: [{ mediaType: 'AR' }, { mediaType: 'picture' }] } }));

    expect(passport.certificate()?.content?.data?.medias).toHaveLength(count);
  });

  it.each([
    [true, true, 'https://brand.example', true],
    [false, true, 'https://brand.example', false],
    [true, false, 'https://brand.example', false],
    [true, true, undefined, false],
    [true, true, 'javascript:claim()', false],
  ])('authentic content (%s) of a verified brand (%s) offers a fallback claim at %s: %s', async (...facts) => {
    const [isAuthentic, isVerified, url, isOffered] = facts;
    const externalContents = [{ type: 'fallbackClaim', title: 'Claim', url }];
    const issuer = { identity: { address }, isIdentityAuthentic: true, isIdentityVerified: isVerified };
    await read({ ...readOf({ isAuthentic, data: { externalContents } }), issuer } as CertificateSummary);

    expect(!!passport.certificateDisplay()?.fallbackClaim).toBe(isOffered);
  });

  it.each([true, false])('only a verified brand gets proofs and tokens, and frames photos: %s', async (isVerified) => {
    const types = ['website', 'proofLinkAction', 'zerlinAccessTokenAuthLink'];
    const externalContents = types.map((type) => ({ type, title: type, url: 'https://brand.example' }));
    const issuer = { identity: { address }, isIdentityAuthentic: true, isIdentityVerified: isVerified };
    const medias = [{ type: 'shareOverlay', mediaType: 'picture', url: 'https://brand.example/frame.svg' }];
    await read({ ...readOf({ data: { externalContents, medias } }), issuer } as CertificateSummary);

    expect(passport.certificateDisplay()?.links.map(({ type }) => type)).toEqual(isVerified ? types : ['website']);
    expect(passport.certificateDisplay()?.otherMedias).toHaveLength(isVerified ? 1 : 0);
  });

  it('shows content of an unknown schema as a placeholder without a mark of authenticity', async () => {
    await read(readOf({ owner: address, isAuthentic: false, data: { $schema: 'other' } }));

    expect(passport.certificateDisplay()).toMatchObject({ name: '#12', isOwner: true, isCertificateValid: false });
  });
});
