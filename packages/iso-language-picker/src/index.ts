export {
  cleanLanguages,
  pickLanguageAccordingToUserLanguages,
  pickLanguageAccordingToUserLanguagesWithMacrosFallback,
} from './pick-language.ts';
