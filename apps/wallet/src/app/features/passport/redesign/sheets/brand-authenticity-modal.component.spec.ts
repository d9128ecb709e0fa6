import { TestBed } from '@angular/core/testing';
import { provideIonicAngular } from '@ionic/angular';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { BrandAuthenticityModalComponent } from './brand-authenticity-modal.component';

type Identity = NonNullable<ReturnType<BrandAuthenticityModalComponent['identity']>>;

const genuine: Identity = { brandName: 'Halden', isIdentityAuthentic: true, isIdentityVerified: true };

async function open(identity: Identity | null, isContentAuthentic: boolean | undefined) {
  TestBed.configureTestingModule({
    providers: [provideIonicAngular({ useSetInputAPI: true }), provideTranslateService({ lang: 'en' })],
  });
  TestBed.inject(TranslateService).setTranslation('en', {
    ProductVerifiedDetails: {
      explanation: 'By {{brandname}}<br>for ever',
      explanationBrandKo: 'Not to be trusted',
      explanationUnchecked: 'Look again later',
    },
  });
  const modal = TestBed.createComponent(BrandAuthenticityModalComponent);
  for (const [name, value] of Object.entries({ certificateId: 12, identity, isContentAuthentic })) {
    modal.componentRef.setInput(name, value);
  }
  await modal.whenStable();
  return modal.nativeElement as HTMLElement;
}

/** The checks, each with its glyph and the part of its text's key that tells it from the others. */
const checksOf = (modal: HTMLElement): string[] =>
  [...modal.querySelectorAll('li')].map(
    (row) =>
      `${row.querySelector('.icon-check') ? '✓' : row.querySelector('.icon-cancel') ? '✗' : '–'} ${row.textContent.trim().split('.')[1]}`,
  );

it.each([
  ['a genuine certificate', genuine, true, ['✓ authentic_certificate', '✓ verified_brand', '✓ authentic_brand']],
  ['an altered content', genuine, false, ['✗ contentAltered', '✓ verified_brand', '✓ authentic_brand']],
  [
    'a brand that nobody has approved',
    { ...genuine, isIdentityVerified: false },
    true,
    ['✓ contentUnaltered', '✗ brandNotApproved', '✓ identityUnaltered'],
  ],
  [
    'an altered identity',
    { ...genuine, isIdentityAuthentic: false },
    true,
    ['✓ contentUnaltered', '✓ verified_brand', '✗ identityAltered'],
  ],
])('%s: only one whose checks all hold is shown as certified', async (name, identity, isContentAuthentic, checks) => {
  const modal = await open(identity, isContentAuthentic);

  const isCertified = name === 'a genuine certificate';
  expect(checksOf(modal)).toEqual(checks);
  expect(modal.querySelector('header img')!.getAttribute('src')).toContain(isCertified ? 'blue' : 'red');
  expect(modal.querySelector('p')!.textContent).toBe(isCertified ? 'By Haldenfor ever' : 'Not to be trusted');
});

it.each<[string, Identity | null, boolean | undefined, string[]]>([
  ['the issuer', null, true, ['✓ contentUnaltered']],
  ['the content', genuine, undefined, ['– authentic_certificate', '✓ verified_brand', '✓ authentic_brand']],
  [
    'the approval',
    { ...genuine, isIdentityVerified: undefined },
    true,
    ['✓ contentUnaltered', '– verified_brand', '✓ identityUnaltered'],
  ],
])('while %s is not known, there is no seal and no red', async (_, identity, isContentAuthentic, checks) => {
  const modal = await open(identity, isContentAuthentic);

  expect(checksOf(modal)).toEqual(checks);
  expect(modal.querySelector('header img')).toBeNull();
  expect(modal.querySelector('p')!.textContent).toBe('Look again later');
});

it('the brand’s name is text and never markup', async () => {
  const brandName = 'R&D <a href="https://shop.test">Shop</a>';
  const modal = await open({ ...genuine, brandName }, true);

  expect(modal.querySelector('p')!.textContent).toBe(`By ${brandName}for ever`);
});
