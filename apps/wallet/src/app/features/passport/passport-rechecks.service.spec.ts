import { TestBed } from '@angular/core/testing';
import type { CertificateSummary, IssuerSummary } from '@zerlin/zerlinjs';
import { EMPTY, of } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PassportSetting, readOf } from '../../../../test/passport';
import { AppResume } from '../../core/native/app-resume';
import { MissingStolenService } from '../certificates/missing-stolen.service';
import { PassportDetailsService } from './passport-details.service';
import { PassportRechecks } from './passport-rechecks.service';
import { PassportService } from './passport.service';

const issuer = { isIdentityAuthentic: true, isIdentityVerified: true, identity: { data: {} } } as IssuerSummary;
const genuine: CertificateSummary = { ...readOf(), issuer };

let setting: PassportSetting;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  setting = new PassportSetting();
});
afterEach(() => vi.useRealTimers());

async function open(...reads: CertificateSummary[]) {
  TestBed.configureTestingModule({
    providers: [
      ...setting.providers,
      PassportDetailsService,
      PassportRechecks,
      { provide: AppResume, useValue: { $resume: EMPTY } },
      { provide: MissingStolenService, useValue: { isLostOrStolen: () => of({}) } },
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
  return { display: () => passport.certificateDisplay()!, passport, rechecks, wait };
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

it('without an answer about the code or the owner, nobody is refused', async () => {
  const { rechecks } = await open({ ...genuine, isRequestable: undefined });
  expect(rechecks.ownershipCheck()).toBe('failed');

  setting.read.mockResolvedValue(refused);
  const again = rechecks.readAgain();
  expect(rechecks.ownershipCheck()).toBe('running');
  await again;
});
