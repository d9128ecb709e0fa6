import { environment } from '../../../environments/environment';

/** A dApp opens this link only to bring the wallet to the foreground. */
export const DUMMY_LINK = environment.walletConnectWakeUpLink;

/** With version 2, dApps add the request for which they wake the wallet, to any of the ways to open it. */
export function isWcDummyLink(link: string): boolean {
  return link === DUMMY_LINK || /\/wc\?requestId=\d+&sessionTopic=/.test(link);
}

/** Parses `wc:<topic>@<version>?<parameters>`, or `wc://…`. Any other text gives an empty topic or a NaN version. */
export function parseUri(uri: string): { topic: string; version: number } {
  const [, topic = '', version] = /^wc:(?:\/\/)?([^@?]*)@([^?]*)/.exec(uri) ?? [];
  return { topic, version: parseInt(version ?? '', 10) };
}

/** The WalletConnect URI that a scanned text or an opened link holds, or null. */
export function getWcLinkFromDeeplink(link: string | null | undefined): string | null {
  const pieces = (link ?? '').split('wc?uri=');
  const candidate = pieces.length === 2 ? decode(pieces[1]!) : link;
  if (!candidate) return null;
  // "A-z" on purpose: links with the characters between Z and a are read too.
  const uri = /wc:[a-zA-z0-9-]*@[1-2].*/.exec(candidate)?.[0] ?? candidate;
  const { topic, version } = parseUri(uri);
  return topic && version ? uri : null;
}

function decode(text: string): string | null {
  try {
    return decodeURIComponent(text);
  } catch {
    return null;
  }
}
