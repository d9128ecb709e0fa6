import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import type { IssuerSummary } from '@zerlin/zerlinjs';
import { expect, it, vi } from 'vitest';
import { PassportSetting, readOf } from '../../../../test/passport';
import { LabelService } from './label.service';
import { PassportDetailsService } from './passport-details.service';
import { PassportService } from './passport.service';

/** A passport by a proof link, whose brand has two labels. The description of "Gone" can't be read. */
function setUp({ isApproved = true, passphrase = 'abc' } = {}) {
  const setting = new PassportSetting();
  Object.assign(setting.params, { method: 'proof', passphrase });
  TestBed.configureTestingModule({
    providers: setting.providers,
  });
  const getLabelDetail = vi.spyOn(TestBed.inject(LabelService), 'getLabelDetail').mockImplementation(async (title) => {
    if (title === 'Gone') throw new Error('404');
    return { title, icon: '', description: '' };
  });
  const externalContents = ['Gone', 'Recycled'].map((title) => ({ type: 'label', title }));
  const issuer = { identity: { data: { externalContents }, isAuthentic: true, isApproved } } as IssuerSummary;
  setting.read.mockResolvedValue({ ...readOf(), issuer });
  const [passport, details] = [TestBed.inject(PassportService), TestBed.inject(PassportDetailsService)];
  return { details, getLabelDetail, passport, setting };
}

it('a label or a proof check that fails takes no other part with it, and the next read tries again', async () => {
  const { details, passport, setting } = setUp();
  setting.checkProof.mockRejectedValueOnce(new Error('offline'));

  await passport.fetchCertificate();
  await vi.waitFor(() => expect(details.labels()).toMatchObject([{ title: 'Recycled' }]));
  expect([details.lostStatus(), details.proof()]).toEqual([{ isMissing: false, isStolen: false }, null]);

  await passport.fetchCertificate();
  await vi.waitFor(() => expect(details.proof()).toEqual({ isTrue: true }));

  for (const failure of [Promise.reject(new Error('offline')), new Promise<never>(() => undefined)]) {
    setting.checkProof.mockReturnValueOnce(failure);
    await passport.fetchCertificate();
    await new Promise((resolve) => setTimeout(resolve));
    expect(details.proof()).toEqual({ isTrue: true });
  }
});

it('an outage ends no label, and is asked about again, but a brand that lost its approval has none', async () => {
  const { details, getLabelDetail, passport, setting } = setUp();
  const { issuer, ...known } = await setting.read();
  const readAgain = async (isApproved: boolean, isApprovalUnchecked: boolean) => {
    const identity = { ...issuer!.identity, isApproved, isApprovalUnchecked };
    setting.read.mockResolvedValueOnce({ ...known, issuer: { ...issuer!, identity } });
    await passport.fetchCertificate();
    await new Promise((resolve) => setTimeout(resolve));
    return [details.labels()?.map(({ title }) => title), details.unreadParts().has('labels')];
  };

  expect(await readAgain(false, true)).toEqual([undefined, true]);
  expect(await readAgain(true, false)).toEqual([['Recycled'], false]);
  getLabelDetail.mockRejectedValue(new HttpErrorResponse({ status: 0 }));
  expect(await readAgain(true, false)).toEqual([['Recycled'], true]);
  expect(await readAgain(false, true)).toEqual([['Recycled'], true]);
  expect(await readAgain(false, false)).toEqual([[], false]);
});

it.each([
  ['replaced', async () => true, 'proof.token.replaced'],
  ['not known', async () => false, 'proof.token.dontmatch'],
  ['not to be learned', () => Promise.reject(new Error('offline')), 'proof.token.dontmatch'],
])('of a proof that doesn’t match, tells whether it was replaced: %s', async (_, isReplaced, code) => {
  const { details, passport, setting } = setUp();
  setting.checkProof.mockResolvedValue({ isTrue: false, code: 'proof.token.dontmatch' });
  setting.isReplaced.mockImplementation(isReplaced);
  await passport.fetchCertificate();
  await vi.waitFor(() => expect(details.proof()).toEqual({ isTrue: false, code }));

  setting.isReplaced.mockResolvedValue(false);
  details.recheckProof();
  await new Promise((resolve) => setTimeout(resolve));
  expect(details.proof()!.code).toBe(code);
});

it('a proof link without a passphrase proves nothing', async () => {
  const { details, passport } = setUp({ passphrase: '' });
  await passport.fetchCertificate();
  await vi.waitFor(() => expect(details.proof()).toMatchObject({ isTrue: false }));
});

it('the labels of a brand that is not verified are not read', async () => {
  const { details, getLabelDetail, passport } = setUp({ isApproved: false });

  await passport.fetchCertificate();

  await vi.waitFor(() => expect(details.labels()).toEqual([]));
  expect(getLabelDetail).not.toHaveBeenCalled();
});

it.each([
  ['missing', { isMissing: true, isStolen: false }, 'CertificateInfos.certificateDeclareAsMissing'],
  ['stolen', { isMissing: false, isStolen: true }, 'CertificateInfos.certificateDeclareAsStolen'],
  ['both', { isMissing: true, isStolen: true }, 'CertificateInfos.certificateDeclareAsStolen'],
])('a product that was declared %s has a warning, which an outage does not end', async (_, status, notice) => {
  const { details, passport, setting } = setUp();
  setting.isMissing.mockResolvedValueOnce(status.isMissing);
  setting.isStolen.mockResolvedValueOnce(status.isStolen);

  await passport.fetchCertificate();
  await vi.waitFor(() => expect(details.lossNotice()).toBe(notice));

  setting.isStolen.mockRejectedValueOnce(new Error('offline'));
  await passport.fetchCertificate();
  await vi.waitFor(() => expect(details.unreadParts().has('lostStatus')).toBe(true));
  expect(details.lossNotice()).toBe(notice);

  await passport.fetchCertificate();
  await vi.waitFor(() => expect(details.lossNotice()).toBeUndefined());
  expect(details.unreadParts().has('lostStatus')).toBe(false);
});
