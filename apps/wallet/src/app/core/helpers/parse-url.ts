/** Undefined unless the text is an absolute URL. The error of `new URL` may quote the text, which may hold a secret. */
export function parseUrl(text: string): URL | undefined {
  try {
    return new URL(text);
  } catch {
    return undefined;
  }
}

export const isWebAddress = (url?: URL): url is URL => url?.protocol === 'https:' || url?.protocol === 'http:';
