export interface ParsedURL {
  /** With its "#". */
  hash: string;
  hostname: string;
  pathname: string;
  port: string;
  /** With its ":". */
  protocol: string;
  /** With its "?". */
  search: string;
  username: string;
  password: string;
}

const parts = /^(?:([^:/?#]+:)?\/\/(?:([^/?#:]*):([^/?#:]*)@)?([^/?#:]*)(?::([^/?#:]*))?)?([^?]*)(.*)$/s;

/** Splits a URL into its parts without normalising them. Also accepts partial URLs. */
export function simplifiedParsedURL(url: string): ParsedURL | undefined {
  const [rest, hash] = cutBefore(url, '#');
  if (/[\n\r\u2028\u2029]/.test(hash)) return undefined;

  const [, protocol = '', username = '', password = '', hostname, port = '', path = '', search = ''] =
    parts.exec(rest)!;
  const pathname = path || (hostname === undefined ? '' : '/');
  return { hash, hostname: hostname ?? '', pathname, port, protocol, search, username, password };
}

/** The other parameters stay as they are written, where `URLSearchParams` would rewrite them. */
export function setQueryParameter(url: string, name: string, value: string): string {
  const [rest, hash] = cutBefore(url, '#');
  const [address, search] = cutBefore(rest, '?');
  const others = search
    .slice(1)
    .split('&')
    .filter((parameter) => parameter && parameter.split('=')[0] !== name);
  return `${address}?${[...others, `${name}=${encodeURIComponent(value)}`].join('&')}${hash}`;
}

function cutBefore(text: string, mark: string): [string, string] {
  const position = text.indexOf(mark);
  return position < 0 ? [text, ''] : [text.slice(0, position), text.slice(position)];
}
