import { pickLanguageAccordingToUserLanguagesWithMacrosFallback } from '@zerlin/iso-language-picker';
import type { ContentDocument, IdentityDocument, Translation } from '../../models/documents.ts';
import { isRecord } from './helpers.ts';

type Languages = readonly string[];
type Translated = Pick<ContentDocument, 'i18n'>;

/** The fallback variant of each language: "fr" and "fr-CA" get "fr-FR". */
const macros: Languages = ['fr-FR', 'en-US', 'ko-KR', 'ja-JP', 'de-DE'];

export const isSchemai18n = (document?: Translated): boolean => document?.i18n != null;
export const isIdentitySchemai18n = isSchemai18n;

export const availableLanguagesExtract = ({ language, i18n }: ContentDocument): unknown[] => [
  language,
  ...translatedLanguages(i18n),
];

const translatedLanguages = (i18n: unknown): unknown[] => translations(i18n).map(({ language }) => language);

/** The `i18n` of a document that is not authentic can hold anything. */
const translations = (i18n: unknown): Translation[] => (Array.isArray(i18n) ? i18n.filter(isRecord) : []);

/** A copy of the document with its own texts replaced by those of its translation, if it has one. */
export function replaceLanguageContent<Document extends Translated>(document: Document, language?: string): Document {
  return { ...document, ...translations(document.i18n).find((translation) => translation.language === language) };
}

export function replaceLanguageContentWithFavUserLanguage(
  content: ContentDocument,
  userLanguages: Languages,
): ContentDocument {
  return replaceLanguageContent(content, pickLanguage(userLanguages, availableLanguagesExtract(content), content));
}

/** Returns a copy of an event or a message with its content translated. */
export function replaceLanguage<Content extends { data?: ContentDocument }, Summary extends { content?: Content }>(
  summary: Summary,
  userLanguages: Languages,
): Summary {
  const { content } = summary;
  if (!content?.data) return summary;
  const data = replaceLanguageContentWithFavUserLanguage(content.data, userLanguages);
  return { ...summary, content: { ...content, data } };
}

export function replaceLanguageIdentityContentWithFavUserLanguage(
  identity: IdentityDocument,
  userLanguages: Languages,
): IdentityDocument {
  const language = pickLanguage(userLanguages, translatedLanguages(identity.i18n), { language: 'en-US' });
  return replaceLanguageContent(identity, language);
}

const pickLanguage = (userLanguages: Languages, available: unknown[], { language }: { language?: string }) =>
  pickLanguageAccordingToUserLanguagesWithMacrosFallback(macros, userLanguages, available, language);
