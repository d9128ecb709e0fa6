import { fromBase64 } from './from-base64';

/** In characters: compressing shorter texts gains little. */
const shortText = 300;

/** In bytes. Longer lists of arguments overflow the stack. */
const chunkSize = 8192;

/** A JSON value for a small store. Compressed to plain letters, if that is worth it and the browser can. */
export async function pack(value: unknown): Promise<string | [unknown]> {
  const text = JSON.stringify(value);
  if (text.length < shortText || !globalThis.CompressionStream) return [value]; // iOS has it since 16.4
  // eslint-disable-next-line baseline-js/use-baseline -- tested above
  const deflated = new Response(text).body!.pipeThrough(new CompressionStream('deflate'));
  const bytes = new Uint8Array(await new Response(deflated).arrayBuffer());
  let letters = '';
  for (let start = 0; start < bytes.length; start += chunkSize) {
    letters += String.fromCharCode(...bytes.subarray(start, start + chunkSize));
  }
  return btoa(letters);
}

/** Fails for what `pack` has not given. */
export async function unpack(packed: unknown): Promise<unknown> {
  if (Array.isArray(packed)) return packed[0];
  const bytes = fromBase64(packed as string);
  // eslint-disable-next-line baseline-js/use-baseline -- what `pack` compressed, it can unpack
  return new Response(new Response(bytes).body!.pipeThrough(new DecompressionStream('deflate'))).json();
}
