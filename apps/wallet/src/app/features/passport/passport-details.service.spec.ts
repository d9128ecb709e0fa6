import { TestBed } from '@angular/core/testing';
import type { IssuerSummary } from '@zerlin/zerlinjs';
import { of } from 'rxjs';
import { expect, it, vi } from 'vitest';
import { PassportSetting, readOf } from '../../../../test/passport';
import { LabelService } from '../certificates/label.service';
import { MissingStolenService } from '../certificates/missing-stolen.service';
import { PassportDetailsService } from './passport-details.service';
import { PassportService } from './passport.service';

it('a label or a proof check that fails takes no other part with it, and the next read tries again', async () => {
  const setting = new PassportSetting();
  setting.params.method = 'proof';
  const lostStatus = { isMissing: true, isStolen: false };
  TestBed.configureTestingModule({
    providers: [
      ...setting.providers,
      PassportDetailsService,
      { provide: MissingStolenService, useValue: { isLostOrStolen: () => of(lostStatus) } },
    ],
  });
  vi.spyOn(TestBed.inject(LabelService), 'getLabelDetail').mockImplementation(async (title) => {
    if (title === 'Gone') throw new Error('404');
    return { title, icon: '', description: '' };
  });
  const externalContents = ['Gone', 'Recycled'].map((title) => ({ type: 'label', title }));
  const issuer = {
    isIdentityAuthentic: true,
    isIdentityVerified: true,
    identity: { data: { externalContents } },
  } as IssuerSummary;
  setting.read.mockResolvedValue({ ...readOf(), issuer });
  setting.checkProof.mockRejectedValueOnce(new Error('offline'));
  const [passport, details] = [TestBed.inject(PassportService), TestBed.inject(PassportDetailsService)];

  await passport.fetchCertificate();
  await vi.waitFor(() => expect(details.labels()).toMatchObject([{ title: 'Recycled' }]));
  expect([details.lostStatus(), details.proof()]).toEqual([lostStatus, null]);

  await passport.fetchCertificate();
  await vi.waitFor(() => expect(details.proof()).toEqual({ isTrue: true }));
});
