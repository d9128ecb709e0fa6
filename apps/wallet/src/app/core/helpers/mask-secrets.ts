/**
 * Secrets in URLs. Each pattern captures the text before the secret: a certificate's passphrase (encrypted, in its
 * link, in the route of its page), a JWT or an access token, a badge's claim code, a connected app's topic or key, the
 * key and the authorizations of a rooms link, the key of the chat's web-hook. A URL may be percent-encoded inside
 * another.
 */
const secrets: readonly RegExp[] = [
  /(enc(?::|%3A))[\w+/=%]+/g,
  /((?:\/|%2F)\d[\w.-]*(?:,|%2C))[^/?#&"'\s\\]+/gi,
  /(\/product-detail\/\w+\/\d+\/)[^/?#&"'\s\\]+/g,
  /((?:\b|%(?:25)?\w\w)(?:jwt|zerlinAccessToken|sessionTopic|mivex_proxyWalletPK|qr_hash)(?:=|%3D|%253D))[^&?#"'\s\\]+/gi,
  // A JSON list, whose quotes may be unencoded.
  /(mivex_authorizations(?:=|%3D|%253D))(?:\[[^\]]*\]|[^&?#"'\s\\]+)/gi,
  /((?:\/|%2F|%252F)(?:claim|qr-hash)(?:\/|%2F|%252F))[^/?#&"'\s\\]+/gi,
  /(wc(?::|%3A|%253A)(?:(?:\/|%2F|%252F){2})?)[\w-]+(?=@|%40|%2540)/gi,
  /((?:\b|%(?:25)?\w\w)(?:symKey|key)(?:=|%3D|%253D))[0-9a-f]{64}/gi,
  /(\/services\/\w{9}\/\w{9}\/)\w+/g,
];

/** Replaces the secrets in URLs by `***`, so that the text can be logged or reported. */
export function maskSecrets(text: string): string {
  return secrets.reduce((masked, secret) => masked.replace(secret, '$1***'), text);
}

/** Replaces the addresses of accounts, and leaves longer values, such as the hash of a transaction. */
export const maskAccounts = (text: string): string => text.replace(/(0x)[\da-f]{40}(?![\da-f])/gi, '$1***');
