import { TestBed } from '@angular/core/testing';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { expect, it } from 'vitest';
import { mockFactoryV2, mockIdentity } from '../../display/samples';
import { ProductCertVerifiedComponent } from './product-cert-verified.component';

/** The texts at a selector, without the group of their keys. */
async function open(parts: Partial<CertificateSummary>, network?: string) {
  TestBed.configureTestingModule({ providers: [provideTranslateService({ lang: 'en' })] });
  const texts = { ProductVerifiedDetails: { explanation: 'By {{brandname}}', onNetwork: 'on {{network}}' } };
  TestBed.inject(TranslateService).setTranslation('en', texts);
  const modal = TestBed.createComponent(ProductCertVerifiedComponent);
  modal.componentRef.setInput('certificate', { ...mockFactoryV2, ...parts });
  modal.componentRef.setInput('network', network);
  await modal.whenStable();
  return (selector: string) =>
    [...(modal.nativeElement as HTMLElement).querySelectorAll(selector)].map(({ textContent }) =>
      textContent.replace('ProductVerifiedDetails.', '').replace(/\s+/g, ' ').trim(),
    );
}

it.each<[string, Partial<CertificateSummary>, string[]]>([
  ['altered content', { content: { ...mockFactoryV2.content!, isAuthentic: false } }, ['contentAltered']],
  ['an unapproved brand', { issuer: { ...mockIdentity, isIdentityVerified: false } }, ['brandNotApproved']],
  ['an altered identity', { issuer: { ...mockIdentity, isIdentityAuthentic: false } }, ['identityAltered']],
])('with %s the verdict fails, says why and names no brand', async (_, parts, reasons) => {
  const texts = await open(parts);

  expect(texts('header')).toEqual(['not_authentic_certificate']);
  expect(texts('.why-not')).toEqual(reasons);
  expect(texts('.id')).toEqual(['ZerlinId: 2']);
});

const unread = { data: undefined, isAuthentic: false, isUnchecked: true };

it.each<[string, Partial<CertificateSummary>, string[]]>([
  ['the content', { content: undefined }, ['notChecked']],
  ['a parent’s content', { content: { ...mockFactoryV2.content!, ...unread, data: {} } }, ['notChecked']],
  ['the issuer', { issuer: undefined }, ['notChecked', 'notChecked']],
  [
    'the identity',
    { issuer: { ...mockIdentity, isIdentityAuthentic: false, identity: { ...mockIdentity.identity, ...unread } } },
    ['notChecked'],
  ],
])('while %s can’t be read there is no verdict, neither in green nor in red', async (_, parts, reasons) => {
  const texts = await open(parts);

  expect(texts('header')).toEqual(['unchecked_certificate']);
  expect(texts('header img')).toEqual([]);
  expect(texts('.why-not')).toEqual(reasons);
  expect(texts('.explanation')).toEqual(['explanationUnchecked']);
});

it('a check that fails decides, also while another can’t be made', async () => {
  const texts = await open({ content: undefined, issuer: { ...mockIdentity, isIdentityVerified: false } });

  expect(texts('header')).toEqual(['not_authentic_certificate']);
  expect(texts('.why-not')).toEqual(['notChecked', 'brandNotApproved']);
});

it('nothing of an unapproved brand is ticked as authentic', async () => {
  const texts = await open({ issuer: { ...mockIdentity, isIdentityVerified: false } });

  expect(texts('li b')).toEqual(['contentUnaltered', 'verified_brand', 'identityUnaltered']);
});

it('a genuine certificate names its brand, as text and never as markup', async () => {
  const name = 'R&D <a href="https://shop.test">Shop</a>';
  const issuer = { ...mockIdentity, identity: { ...mockIdentity.identity, data: { name } } };
  const texts = await open({ issuer }, 'polygon');

  expect(texts('h2, header b, .why-not')).toEqual(['authentic_certificate', name]);
  expect(texts('.explanation')).toEqual([`By ${name}`]);
  expect(texts('.id')).toEqual(['ZerlinId: 2 on Polygon']);
});
