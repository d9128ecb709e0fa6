import { describe, expect, it } from 'vitest';
import type { ContentDocument } from '../../models/documents.ts';
import {
  replaceLanguage,
  replaceLanguageContentWithFavUserLanguage,
  replaceLanguageIdentityContentWithFavUserLanguage,
} from './i18n-schema-language-manager.ts';
import { certificateParentMerger } from './parent-certificates.ts';

const watch: ContentDocument = {
  language: 'fr-FR',
  name: 'Montre',
  model: 'M1',
  i18n: [
    { language: 'en-US', name: 'Watch' },
    { language: 'en-US', name: 'second' },
  ],
};

describe('The translation of a document', () => {
  it.each([
    [['en-GB'], 'Watch'],
    [['de-DE'], 'Montre'],
    [['fr-CA', 'en-US'], 'Montre'],
    [[], 'Montre'],
  ])('for the languages %j has the name "%s"', (languages, name) => {
    const data = replaceLanguageContentWithFavUserLanguage(watch, languages);

    expect(data).toMatchObject({ name, model: 'M1' });
    expect(watch['name']).toBe('Montre');
  });

  it('is applied inside an event, without changing the given event', () => {
    const event = { timestamp: 1, content: { data: watch, raw: watch } };

    expect(replaceLanguage(event, ['en'])).toMatchObject({ timestamp: 1, content: { data: { name: 'Watch' } } });
    expect(event.content.data['name']).toBe('Montre');
  });

  it('is American English for an identity that has none of the reader’s', () => {
    const i18n = [{ language: null }, { language: 'it', name: 'Orologi' }, { language: 'en-US', name: 'Watches' }];

    expect(replaceLanguageIdentityContentWithFavUserLanguage({ name: 'Uhren', i18n }, ['ja']).name).toBe('Watches');
    expect(replaceLanguageIdentityContentWithFavUserLanguage({ name: 'Uhren', i18n: [] }, ['ja']).name).toBe('Uhren');
  });

  it.each([[{ length: 4e9 }], ['fr'], [[null, 1]]])('is left out when the translations are %j', (i18n) => {
    expect(replaceLanguageIdentityContentWithFavUserLanguage({ name: 'Uhren', i18n: i18n as [] }, ['fr']).name).toBe(
      'Uhren',
    );
  });
});

describe('Content merged over its parents’', () => {
  it('wins member by member, in lists by position', () => {
    const parents = [{ name: 'a', size: { x: 1, y: 1 }, tags: [1, 2, 3] }, undefined, { name: 'b', color: 'red' }];

    expect(certificateParentMerger([...parents, { name: null, size: { x: 2 }, tags: [{ of: 'own' }] }])).toEqual({
      name: null,
      color: 'red',
      size: { x: 2, y: 1 },
      tags: [{ of: 'own' }, 2, 3],
    });
  });

  it('never takes a record for a list, or a list for a record', () => {
    const parent = { tags: { length: 4e9 }, size: [1] };

    expect(certificateParentMerger([parent, { tags: [1], size: { x: 1 } }])).toEqual({ tags: [1], size: { x: 1 } });
  });

  it('does not pollute prototypes', () => {
    const hostile = JSON.parse(
      '{"__proto__":{"owned":1},"constructor":{"prototype":{"owned":1}},"a":{"__proto__":{"owned":1}}}',
    ) as ContentDocument;
    const merged = certificateParentMerger([hostile, hostile]);

    expect(({} as ContentDocument)['owned']).toBeUndefined();
    expect(merged['owned']).toBeUndefined();
    expect((merged['a'] as ContentDocument)['owned']).toBeUndefined();
  });
});
