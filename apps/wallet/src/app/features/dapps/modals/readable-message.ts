/** The text of bytes given as hex. Anything else, bytes that are no UTF-8 included, stays as it came. */
export function readableMessage(message: string): string {
  const digits = /^0x((?:[\da-f]{2})+)$/i.exec(message)?.[1];
  if (!message.startsWith('0x') || !digits) return message;
  const bytes = Uint8Array.from(digits.match(/../g)!, (pair) => parseInt(pair, 16));
  try {
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch {
    return message;
  }
}
