/**
 * Reads `zerlin:<action>?<parameters>`, which may also be written `zerlin://…`. The URL parser would take the first
 * part of that action for a host.
 */
export function parseActionLink(url: string): { action: string; parameters: URLSearchParams } {
  const [, path = '', query] = /^zerlin:([^?#]*)(?:\?([^#]*))?/i.exec(url) ?? [];
  return { action: path.replace('//', ''), parameters: new URLSearchParams(query) };
}
