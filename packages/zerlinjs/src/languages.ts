// A separate entry, so that an app can translate an issuer's identity without loading the whole SDK.
export { replaceLanguageIdentityContentWithFavUserLanguage } from './core/libs/i18n-schema-language-manager.ts';
