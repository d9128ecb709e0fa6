/**
 * What opens something for whoever reads it, after what it follows in a link: the passphrase of a certificate, in its
 * link or in the address of its page; a login; the key of a WalletConnect link. Links may stand percent-encoded in others.
 */
const secrets: readonly RegExp[] = [
  /(enc(?::|%3A))[\w+/=%]+/g,
  /((?:\/|%2F)\d+(?:,|%2C))[^/?#&"'\s\\]+/gi,
  /(\/product-detail\/\w+\/\d+\/)[^/?#&"'\s\\]+/g,
  /((?:\b|%\w\w)jwt(?:=|%3D))[^&?#"'\s\\]+/g,
  /((?:\b|%\w\w)(?:symKey|key)(?:=|%3D|%253D))[0-9a-f]{64}/gi,
];

/** Makes a text that may hold links fit to leave the app. */
export function maskSecrets(text: string): string {
  return secrets.reduce((masked, secret) => masked.replace(secret, '$1***'), text);
}
