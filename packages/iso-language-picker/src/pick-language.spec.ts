import { describe, expect, it } from 'vitest';
import {
  pickLanguageAccordingToUserLanguages,
  pickLanguageAccordingToUserLanguagesWithMacrosFallback,
} from './index.ts';

type Languages = unknown[];
const macros = ['fr-FR', 'en-US', 'ko-KR', 'ja-JP', 'de-DE'];

describe('The language of a content', () => {
  it.each<[Languages, Languages, string | undefined, string]>([
    [['fr-CA'], ['fr-FR', 'en-US'], 'en-US', 'fr-FR'],
    [['fr'], ['fr-FR', 'en-US'], undefined, 'fr-FR'],
    [['de'], ['en-US', 'fr-FR'], 'en-US', 'en-US'],
    [['ja-JP', 'en-GB'], ['fr-FR', 'en-US'], 'fr-FR', 'fr-FR'], // the first match decides, though it has no content
    [['en-GB'], ['fr-FR', 'en-US'], 'fr-FR', 'en-US'],
    [['EN-us'], ['en-US'], undefined, 'en-US'],
    [['fr-CA'], ['fr', 'fr-FR'], undefined, 'fr'],
    [['pt-BR', 'de'], ['de-DE', 'it'], undefined, 'de-DE'],
    [[], ['fr-FR', 'en-US'], 'en-US', 'en-US'],
    [[null, 'e', 7, 'en'], ['fr-FR', 'en-US'], '', 'en-US'],
    [['it'], [], undefined, 'fr-FR'],
  ])('for a user of %j, out of %j or else %s, is %s', (user, available, otherwise, expected) => {
    expect(pickLanguageAccordingToUserLanguagesWithMacrosFallback(macros, user, available, otherwise)).toBe(expected);
  });

  it.each<[Languages, Languages, string | undefined, string | undefined]>([
    [['pt-BR'], ['pt', 'pt-PT'], undefined, 'pt'],
    [['fr'], ['en', 'fr-FR'], undefined, 'en'],
    [['en'], ['EN', 'en'], undefined, 'en'],
    [['es', 'it-IT'], ['en', 'IT'], 'en', 'IT'],
    [['es'], ['en'], 'de', 'de'],
    [['es'], [], undefined, undefined],
  ])('without macros, for a user of %j, out of %j or else %s, is %s', (user, available, otherwise, expected) => {
    expect(pickLanguageAccordingToUserLanguages(user, available, otherwise)).toBe(expected);
  });
});
