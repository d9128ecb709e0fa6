/**
 * Secrets in URLs. Each pattern captures the text before the secret: a certificate's passphrase (encrypted, in its
 * link, in the route of its page), a JWT, a WalletConnect key. A URL may be percent-encoded inside another.
 */
const secrets: readonly RegExp[] = [
  /(enc(?::|%3A))[\w+/=%]+/g,
  /((?:\/|%2F)\d+(?:,|%2C))[^/?#&"'\s\\]+/gi,
  /(\/product-detail\/\w+\/\d+\/)[^/?#&"'\s\\]+/g,
  /((?:\b|%\w\w)jwt(?:=|%3D))[^&?#"'\s\\]+/g,
  /((?:\b|%\w\w)(?:symKey|key)(?:=|%3D|%253D))[0-9a-f]{64}/gi,
];

/** Replaces the secrets in URLs by `***`, so that the text can be logged or reported. */
export function maskSecrets(text: string): string {
  return secrets.reduce((masked, secret) => masked.replace(secret, '$1***'), text);
}
