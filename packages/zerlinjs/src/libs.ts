export { deepFreeze, isNullOrUndefined, sortEvents } from './core/libs/helpers.ts';
export {
  isIdentitySchemai18n,
  isSchemai18n,
  replaceLanguageContentWithFavUserLanguage,
} from './core/libs/i18n-schema-language-manager.ts';
export { addressOfMnemonic } from './core/libs/mnemonic.ts';
export { hasParentCertificate } from './core/libs/parent-certificates.ts';
export { isPrivateKeyValid } from './core/libs/private-key.ts';
