/** What a server says of a file. The names of the headers are in lower case. */
interface FileHead {
  /** Where the redirects have led. */
  url: string;
  headers: Record<string, string>;
}

/** The extension in a file's name, unless it is that of a script such as ".php", which can send any type of file. */
const endingOf = (name = ''): string | undefined => /\.(?!php|as[hp]x?\b|jsp)([a-z]\w{1,7})"?$/i.exec(name)?.[1];

/**
 * A name for the file at a brand's address, which can't lead out of its folder. Its ending tells the file's type. If
 * the address has none, the server is asked.
 */
export async function fileNameOf({ pathname }: URL, askServer: () => Promise<FileHead>): Promise<string> {
  const stem = pathname
    .split('/')
    .at(-1)!
    .split('.')[0]!
    .replace(/%..|\W/g, '-');
  return `${stem.slice(0, 60) || 'file'}.${endingOf(pathname) ?? endingOfReply(await askServer())}`;
}

function endingOfReply({ url, headers }: FileHead): string {
  // As in "application/pdf; charset=binary" and "model/vnd.usdz+zip". The time goes by the square of the length.
  const [, type = ''] = /([\w-]+)(?:\+\w+)?\s*(?:;|$)/.exec(headers['content-type']?.slice(0, 200) ?? '') ?? [];
  return endingOf(new URL(url).pathname) ?? endingOf(headers['content-disposition']) ?? type;
}
