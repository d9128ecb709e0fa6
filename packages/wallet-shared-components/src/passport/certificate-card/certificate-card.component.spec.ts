import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { expect, it } from 'vitest';
import { mockFactoryV2 } from '../../display/samples';
import { CertificateCardComponent } from './certificate-card.component';

async function show(certificate: CertificateSummary, flags: (boolean | undefined)[] = []) {
  TestBed.configureTestingModule({ providers: [provideTranslateService()] });
  const card = TestBed.createComponent(CertificateCardComponent);
  const names = ['isCertificateAuthentic', 'isBrandVerified', 'isBrandAuthentic'];
  card.componentRef.setInput('certificate', certificate);
  flags.forEach((flag, index) => card.componentRef.setInput(names[index]!, flag));
  await card.whenStable();
  const all = (selector: string) => [...(card.nativeElement as HTMLElement).querySelectorAll<HTMLElement>(selector)];
  return {
    all,
    texts: (selector: string) => all(selector).map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim()),
    isFlipped: () => card.whenStable().then(() => all('.flipped').length > 0),
  };
}

it.each([
  [[true, true, true], ['img_product_cert.svg'], ['passed', 'passed', 'passed']],
  [[false, true, true], ['img_product_not_cert.svg'], ['failed', 'passed', 'passed']],
  [[undefined, true, true], [], ['notChecked', 'passed', 'passed']],
])('with the checks %j it has the mark %s on both sides', async (flags, marks, results) => {
  const { all } = await show(mockFactoryV2, flags);

  expect(all('.mark').map((it) => it.getAttribute('src'))).toEqual(
    [...marks, ...marks].map((mark) => `/assets/imgs/${mark}`),
  );
  expect(all('li img, li svg').map((it) => it.getAttribute('alt') ?? it.getAttribute('aria-label'))).toEqual(
    results.map((result) => `ProductVerifiedDetails.${result}`),
  );
});

it('ticks nothing of an unapproved brand as authentic', async () => {
  const { texts } = await show(mockFactoryV2, [true, false, true]);

  const keys = ['contentUnaltered', 'verified_brand', 'identityUnaltered'];
  expect(texts('li')).toEqual(keys.map((key) => `ProductVerifiedDetails.${key}`));
});

it.each<[string, object | undefined, string[]]>([
  [
    'the known serial numbers, in their order',
    {
      serialnumber: [
        { type: 'casenumber', value: 'C 8' },
        { type: 'other', value: 'X' },
        { type: 'constructor', value: 'Y' },
        { type: 'serialnumber', value: '412' },
      ],
    },
    ['Meridian 36', 'CertificateInfos.caseNumber: C 8', 'CertificateInfos.serialNumber: 412'],
  ],
  ['the id of a product without a name', { name: '', serialnumber: [] }, ['#2']],
  ['the id in place of content that could not be read', undefined, ['#2']],
  ['no product of an unknown schema', { $schema: 'other' }, []],
])('its front shows %s', async (_, changes, expected) => {
  const { content } = mockFactoryV2;
  const data = changes && { ...content!.data!, ...changes };
  const { texts } = await show({ ...mockFactoryV2, content: { ...content!, data } });

  const shown = texts('.front p').filter((text) => text && !text.startsWith('ProductVerifiedDetails.issued_by'));
  expect(shown.filter((text) => expected.includes(text) || text.includes(': '))).toEqual(expected);
});

it('is turned once by each gesture, also by a mouse that has swiped, and by its button', async () => {
  const { all, isFlipped } = await show(mockFactoryV2);
  const card = all('.card')[0]!;
  const swipe = () => {
    for (const type of ['pointerdown', 'pointermove', 'pointerup', 'click']) {
      card.dispatchEvent(new PointerEvent(type, { isPrimary: true, bubbles: true }));
    }
  };

  swipe();
  expect(await isFlipped()).toBe(true);
  swipe();
  expect(await isFlipped()).toBe(false);
  all('button')[0]!.click();
  expect(await isFlipped()).toBe(true);
});
