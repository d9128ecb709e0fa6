/** Standard alphabet with padding, over the text's UTF-8 bytes. */
export function toBase64(text: string): string {
  return btoa(Array.from(new TextEncoder().encode(text), (byte) => String.fromCharCode(byte)).join(''));
}

/** Also accepts the URL-safe alphabet, with or without padding, and ignores all other characters. */
export function fromBase64(text: string): string {
  const standard = text
    .replaceAll('-', '+')
    .replaceAll('_', '/')
    .replace(/[^\w+/]/g, '');
  return new TextDecoder().decode(Uint8Array.from(atob(standard), (character) => character.charCodeAt(0)));
}
