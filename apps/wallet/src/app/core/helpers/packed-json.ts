/** In characters: compressing shorter texts gains little. */
const shortText = 300;

/** A JSON value for a small store. Compressed to plain letters, if that is worth it and the browser can. */
export async function pack(value: unknown): Promise<string | [unknown]> {
  const text = JSON.stringify(value);
  if (text.length < shortText || !globalThis.CompressionStream) return [value]; // iOS has it since 16.4
  const deflated = new Response(text).body!.pipeThrough(new CompressionStream('deflate'));
  const bytes = new Uint8Array(await new Response(deflated).arrayBuffer());
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
}

/** Fails for what `pack` has not given. */
export async function unpack(packed: unknown): Promise<unknown> {
  if (Array.isArray(packed)) return packed[0];
  const bytes = Uint8Array.from(atob(packed as string), (character) => character.charCodeAt(0));
  return new Response(new Response(bytes).body!.pipeThrough(new DecompressionStream('deflate'))).json();
}
