import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { TranslationService } from './translation.service';

it.each([
  [['fr-CA'], 'fr-FR'],
  [['en-GB', 'fr-FR'], 'en-US'],
  [['EN-us'], 'en-US'],
  [['pt-BR'], 'pt'],
  [['zh'], 'zh-CN'],
  [['zh-SG'], 'zh-CN'],
  [['zh-Hans-HK'], 'zh-CN'],
  [['zh-TW'], 'zh-TW'],
  [['zh-HK', 'ja'], 'zh-TW'],
  [['zh-Hant'], 'zh-TW'],
  [['en-HK', 'zh-HK'], 'en-US'],
  [['nl-NL', 'de-AT'], 'de'],
  [[], 'en-US'],
])('the preferred languages %j give %s', (preferred, language) => {
  expect(TestBed.inject(TranslationService).pickLanguageAccordingToUserLanguages(preferred)).toBe(language);
});
