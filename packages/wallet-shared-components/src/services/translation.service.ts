import { Injectable } from '@angular/core';
import { pickLanguageAccordingToUserLanguagesWithMacrosFallback } from '@zerlin/iso-language-picker';

/** Knows the languages of the app's texts. */
@Injectable({ providedIn: 'root' })
export class TranslationService {
  /** Each is also the name of a translation table. */
  readonly availableLanguages = [
    ...['en-US', 'fr-FR', 'de', 'ko-KR', 'zh-CN', 'zh-TW'],
    ...['ja-JP', 'es', 'it', 'pt', 'ru'],
  ];
  /** The fallbacks for other variants of these languages, such as fr-FR for fr-CA. */
  readonly macros = ['fr-FR', 'en-US', 'ko-KR', 'ja-JP'];
  readonly defaultLanguage = 'en-US';

  /** The first of the device's languages, or of the given ones, that the app supports. */
  pickLanguageAccordingToUserLanguages(forcedLanguage: readonly string[] = navigator.languages): string {
    const { macros, availableLanguages, defaultLanguage } = this;
    return (
      pickLanguageAccordingToUserLanguagesWithMacrosFallback(
        macros,
        forcedLanguage.map(byScript),
        availableLanguages,
        defaultLanguage,
      ) ?? defaultLanguage
    );
  }
}

/** Chinese is read by its script, which a tag names ("zh-Hant") or leaves to its region ("zh-HK"). */
function byScript(tag: string): string {
  if (!/^zh\b/i.test(tag)) return tag;
  return !/-Hans\b/i.test(tag) && /-(Hant|TW|HK|MO)\b/i.test(tag) ? 'zh-TW' : 'zh-CN';
}
