/**
 * Limits on one document. A few compressed bytes can hold millions of values, and whoever reads them freezes. The
 * largest honest one that we can think of takes half of each: 300 kB of text in eleven languages and 3000 pictures.
 */
const maxBytes = 8_000_000;
const maxValues = 60_000;
/** Copying a document takes a stack frame for each level. */
const maxDepth = 100;

/** Anybody can publish a document. This one is not read, and counts as one that could not be read. */
export class TooLargeError extends Error {}

/** The reply's text. Fails as soon as too much of it has arrived, counted after decompression. */
export async function readDocument(reply: Response): Promise<string> {
  const reader = reply.body?.getReader();
  const decoder = new TextDecoder();
  let text = '';
  let bytes = 0;
  for (let part = await reader?.read(); part?.value; part = await reader!.read()) {
    bytes += part.value.length;
    if (bytes > maxBytes) {
      void reader!.cancel().catch(() => undefined);
      throw new TooLargeError(`${reply.url} has more than ${maxBytes} bytes`);
    }
    text += decoder.decode(part.value, { stream: true });
  }
  return text + decoder.decode();
}

/** Whether a JSON text has more values or levels than that, before it is parsed. */
export function isLarger(text: string, mostValues: number, mostLevels: number): boolean {
  let [values, depth] = [0, 0];
  let isInText = false;
  for (let position = 0; position < text.length; position++) {
    const sign = text[position];
    if (sign === '"') isInText = !isInText;
    else if (isInText) position += Number(sign === '\\');
    else if (sign === ',') values++;
    else if (sign === '[' || sign === '{') [values, depth] = [values + 1, depth + 1];
    else if (sign === ']' || sign === '}') depth--;
    if (values > mostValues || depth > mostLevels) return true;
  }
  return false;
}

/** Like `JSON.parse`, but fails for a document that would take long to parse and copy. */
export function parseDocument(text: string): unknown {
  if (isLarger(text, maxValues, maxDepth)) throw new TooLargeError('The document has too many values');
  return JSON.parse(text);
}
