const stringOrNumber = /"[^"\\]*(?:\\.[^"\\]*)*"?|[\d.eE+-]+/g;

/**
 * Takes the place of `@walletconnect/safe-json` in the build. That needs minutes to read a long row of digits, which any
 * app can send: the wallet hung, at each start again. It also breaks texts that hold a long number, such as typed data.
 */
export function safeJsonParse(text: string): unknown {
  try {
    // Numbers that JavaScript would round become bigints. `safeJsonStringify` writes these as "12n".
    const exact = text.replace(stringOrNumber, (token) => (/^\d{17,}$/.test(token) ? `"${token}n"` : token));
    return JSON.parse(exact, (_, value: unknown) =>
      typeof value === 'string' && /^\d+n$/.test(value) ? BigInt(value.slice(0, -1)) : value,
    );
  } catch {
    return text;
  }
}

export const safeJsonStringify = (value: unknown): string =>
  typeof value === 'string'
    ? value
    : (JSON.stringify(value, (_, member: unknown) => (typeof member === 'bigint' ? `${member}n` : member)) ?? '');
