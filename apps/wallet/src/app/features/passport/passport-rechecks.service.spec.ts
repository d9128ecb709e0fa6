import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { CertificateSummary, IssuerSummary } from '@zerlin/zerlinjs';
import { Subject, of, throwError } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PassportSetting, readOf } from '../../../../test/passport';
import { address } from '../../../../test/wallets';
import { AppResume } from '../../core/native/app-resume';
import { OwnedCertificatesService } from '../certificates/owned/owned-certificates.service';
import { ClaimService } from './claim/claim.service';
import { PassportDetailsService } from './passport-details.service';
import { PassportRechecks } from './passport-rechecks.service';
import { PassportService } from './passport.service';

const identity = { data: {}, isAuthentic: true, isApproved: true };
const issuer = { isIdentityAuthentic: true, isIdentityVerified: true, identity } as IssuerSummary;
const genuine: CertificateSummary = { ...readOf(), issuer };

let setting: PassportSetting;
let $resume: Subject<void>;
const isClaiming = signal(false);
const owned: object[] = [];
const listed = { tokenId: 12, network: 'polygon' };

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  setting = new PassportSetting();
  $resume = new Subject();
  isClaiming.set(false);
  owned.length = 0;
});
afterEach(() => vi.useRealTimers());

async function open(...reads: CertificateSummary[]) {
  TestBed.configureTestingModule({
    providers: [
      ...setting.providers,
      PassportRechecks,
      { provide: AppResume, useValue: { $resume } },
      { provide: ClaimService, useValue: { isClaiming } },
      { provide: OwnedCertificatesService, useValue: { latest: owned } },
    ],
  });
  reads.forEach((read) => setting.read.mockResolvedValueOnce(read));
  const [passport, rechecks] = [TestBed.inject(PassportService), TestBed.inject(PassportRechecks)];
  await passport.fetchCertificate();
  const wait = async (milliseconds: number) => {
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(milliseconds);
    TestBed.tick();
  };
  await wait(0);
  setting.read.mockClear();
  const details = TestBed.inject(PassportDetailsService);
  return { details, display: () => passport.certificateDisplay()!, passport, rechecks, wait };
}

it('what could not be read is read again, less and less often, until it is known', async () => {
  const { display, wait } = await open({ ...genuine, issuer: undefined }, readOf(), genuine);
  expect(display()).toMatchObject({ isCertificateValid: false, isUnchecked: true });

  await wait(5000);
  expect(display().isUnchecked).toBe(true);
  await wait(10_000);
  expect(setting.read).toHaveBeenCalledTimes(1);
  await wait(5000);
  expect(display()).toMatchObject({ isCertificateValid: true, isUnchecked: false });

  await wait(600_000);
  expect(setting.read).toHaveBeenCalledTimes(2);
});

it('a product that opens with what the phone knows is not read again before its first read has ended', async () => {
  const reading = new Promise<CertificateSummary>((resolve) => setTimeout(() => resolve(genuine), 30_000));
  setting.takeReadAhead.mockReturnValueOnce({ certificate: readOf({ owner: address }), reading });
  const opening = open();
  for (let seconds = 0; seconds < 30; seconds += 5) {
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(5000);
  }

  expect((await opening).display().isUnchecked).toBe(false);
  expect(setting.read).not.toHaveBeenCalled();
});

it('it is read at once when the network is back, but only while the passport is on the screen', async () => {
  const { display, wait } = await open({ certificateId: 12, content: genuine.content, issuer });
  setting.read.mockResolvedValue(genuine);

  setting.currentRoute.next('/scan');
  window.dispatchEvent(new Event('online'));
  await wait(60_000);
  expect(setting.read).not.toHaveBeenCalled();

  setting.currentRoute.next('/');
  window.dispatchEvent(new Event('online'));
  await wait(0);
  expect(display().isRequestable).toBe(true);
});

it('an unanswered question whether the product is lost is asked again, until there is an answer', async () => {
  setting.isStolen.mockRejectedValueOnce(new Error('offline')).mockResolvedValue(true);
  setting.read.mockResolvedValue(genuine);
  const { details, wait } = await open();
  expect(details.lossNotice()).toBeUndefined();

  await wait(5000);
  expect(details.lossNotice()).toBe('CertificateInfos.certificateDeclareAsStolen');
  await wait(600_000);
  expect(setting.read).toHaveBeenCalledTimes(1);
});

it('whoever returns to the app sees a new owner and a new warning, but no refusal during a claim', async () => {
  const { details, display, wait } = await open(genuine);
  setting.read.mockResolvedValue({ ...genuine, ...readOf({ owner: address }), issuer });
  setting.isMissing.mockResolvedValue(true);

  isClaiming.set(true);
  await wait(0);
  $resume.next();
  await wait(1000);
  expect(setting.read).not.toHaveBeenCalled();

  isClaiming.set(false);
  await wait(0);
  $resume.next();
  await wait(1000);
  expect(display().isOwner).toBe(true);
  expect(details.lossNotice()).toBe('CertificateInfos.certificateDeclareAsMissing');
});

const own: CertificateSummary = { ...readOf({ owner: address }), issuer };
const forged: CertificateSummary = { ...readOf({ isAuthentic: false }), issuer };
const unread: CertificateSummary = { ...genuine, content: undefined };

it.each([
  ['a product that the wallet’s list has', genuine, [listed], own, { isOwner: true }],
  ['a product that is not verified', forged, [], genuine, { isCertificateValid: true }],
])('%s is read again in silence, and gets its mark or owner once all agree', async (_, early, list, late, shown) => {
  owned.push(...list);
  const { display, passport, rechecks, wait } = await open(early, early, unread, late);
  const verdict = passport.doubt();

  await wait(20_000);
  expect(setting.read).toHaveBeenCalledTimes(2);
  expect([display().isOwner, passport.doubt(), rechecks.ownershipCheck()]).toEqual([false, verdict, undefined]);
  await wait(30_000);
  expect(display()).toMatchObject(shown);

  await wait(600_000);
  expect(setting.read).toHaveBeenCalledTimes(3);
});

it.each([
  ['somebody else’s product', genuine, 0, 0],
  ['somebody else’s product by a used code', { ...genuine, isRequestable: false }, 1, 9],
  ['a forgery', forged, 5, 0],
])('a visitor who looks at %s for an hour costs %j reads at most', async (_, read, most, questions) => {
  const { wait } = await open(read);
  setting.read.mockResolvedValue(read);

  await wait(3_600_000);
  expect(setting.read).toHaveBeenCalledTimes(most);
  expect(setting.isRequestable).toHaveBeenCalledTimes(questions);
});

it('a forger’s server can’t keep the phone busy by failing now and then', async () => {
  const { details, wait } = await open(forged);
  const answers = [throwError(() => new Error('down')), of(undefined)];
  setting.read.mockImplementation(async () => {
    details.readPart('transparency', () => answers[setting.read.mock.calls.length % 2]!).subscribe();
    return forged;
  });

  for (let minute = 0; minute < 60; minute++) for (let step = 0; step < 12; step++) await wait(5000);
  expect(setting.read.mock.calls.length).toBeLessThan(20);
});

it('a product that arrives while its passport is open is asked for until the node knows its owner', async () => {
  const { display, wait } = await open(genuine);
  setting.read.mockResolvedValue(genuine);
  await wait(600_000);
  expect(setting.read).not.toHaveBeenCalled();

  setting.transfersIn.next({ returnValues: { _tokenId: 12 }, network: 'polygon' });
  await wait(0);
  expect(display().isOwner).toBe(false);
  setting.read.mockResolvedValue(own);
  await wait(5000);
  expect(display().isOwner).toBe(true);
});

const refused = { ...genuine, isRequestable: false };

it.each([
  ['can be claimed once the node knows its code', true, 4000],
  ['can’t be claimed if the node still says so after some seconds', false, 8000],
])('a certificate %s', async (_, isKnownLater, time) => {
  const { display, rechecks, wait } = await open(refused);
  setting.isRequestable.mockResolvedValueOnce({ isTrue: false }).mockResolvedValue({ isTrue: isKnownLater });
  setting.read.mockResolvedValue({ ...genuine, isRequestable: isKnownLater });

  await wait(time - 1);
  expect(rechecks.ownershipCheck()).toBe('running');
  await wait(1);
  expect(rechecks.ownershipCheck()).toBeUndefined();
  expect(display().isRequestable).toBe(isKnownLater);
});

it('a code that the node learns only after a minute can claim then, and costs no other read', async () => {
  const { display, rechecks, wait } = await open(refused);
  setting.read.mockResolvedValue(refused);
  await wait(8000);
  setting.read.mockClear();

  await wait(52_000);
  expect([rechecks.ownershipCheck(), setting.read.mock.calls]).toEqual([undefined, []]);
  setting.isRequestable.mockResolvedValue({ isTrue: true });
  setting.read.mockResolvedValue(genuine);
  await wait(60_000);
  expect(display().isRequestable).toBe(true);
});

it('a refused proof is checked again in silence while it is on the screen, until it is valid', async () => {
  setting.params.method = 'proof';
  const refusal = { isTrue: false, code: 'proof.token.dontmatch' } as const;
  setting.checkProof.mockResolvedValue(refusal);
  const { details, wait } = await open(genuine);

  setting.currentRoute.next('/scan');
  await wait(600_000);
  expect(setting.checkProof).toHaveBeenCalledOnce();
  setting.currentRoute.next('/');
  await wait(20_000);
  expect(setting.checkProof).toHaveBeenCalledTimes(3);
  expect(details.proof()).toBe(refusal);

  setting.checkProof.mockResolvedValue({ isTrue: true });
  await wait(600_000);
  expect(details.proof()).toEqual({ isTrue: true });
  expect([setting.checkProof.mock.calls.length, setting.read.mock.calls.length]).toEqual([4, 0]);
});

it.each([
  ['a newer code', async () => true, true],
  ['no newer code', async () => false, false],
  ['no answer', () => Promise.reject(new Error('down')), false],
])('a refused claim learns from the chain of %s', async (_, isReplaced, told) => {
  setting.isReplaced.mockImplementation(isReplaced);
  const { rechecks, wait } = await open(refused);
  setting.read.mockResolvedValue(refused);
  await wait(8000);
  expect([rechecks.ownershipCheck(), rechecks.isCodeReplaced()]).toEqual([undefined, told]);
});

it('a code that shows no product may have been replaced', async () => {
  setting.isReplaced.mockResolvedValue(true);
  const { passport, rechecks } = await open({ certificateId: 12 });
  expect([passport.hasFailed(), rechecks.isCodeReplaced()]).toEqual([true, true]);
});

it('without an answer about the code or the owner, nobody is refused', async () => {
  const { rechecks } = await open({ ...genuine, isRequestable: undefined });
  expect(rechecks.ownershipCheck()).toBe('failed');

  setting.read.mockResolvedValue(refused);
  const again = rechecks.readAgain();
  expect(rechecks.ownershipCheck()).toBe('running');
  await again;
});
