import { TestBed } from '@angular/core/testing';
import { TranslateService, TranslateStore, provideTranslateService } from '@ngx-translate/core';
import { expect, it } from 'vitest';
import { ShortKeyTranslateStore } from './short-key-translate-store';

it('a brand’s text of 300 kB is shown at once, and keys are translated', () => {
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService({ lang: 'en-US' }),
      { provide: TranslateStore, useClass: ShortKeyTranslateStore },
    ],
  });
  const translate = TestBed.inject(TranslateService);
  translate.setTranslation('en-US', { Scan: { title: 'Scan a code' } });
  const text = 'A few words. '.repeat(25_000);

  const start = performance.now();
  expect(translate.instant(text)).toBe(text);
  expect(performance.now() - start).toBeLessThan(1000);
  expect(translate.instant('Scan.title')).toBe('Scan a code');
});
