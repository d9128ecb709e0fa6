import { parseDocument, readDocument } from '@zerlin/zerlinjs/document';
import { fileAddressOf, isRecord, lineOf, recordsOf, textOf } from '../../display/entries';
import type { TimelineItem } from '../history/timeline-card';

/**
 * Reads a transparency document, from a server that anybody can name. Rejects if there is none. A member of the wrong type
 * is missing, and so is what the timeline would take for the wallet's own, such as a date.
 */
export async function fetchTransparency(url: string): Promise<TimelineItem[]> {
  // Not cached: a browser lets a second request for a cacheable address wait for the first, which may hang.
  const request: RequestInit = { cache: 'no-store', signal: AbortSignal.timeout(30_000) };
  const reply = await fetch(url.replace(/^http:/i, 'https:'), request);
  if (!reply.ok) throw new Error(`The server answered with status ${reply.status}`);
  const entries = parseDocument(await readDocument(reply));
  if (!Array.isArray(entries)) throw new Error('The document is no list');
  return recordsOf(entries).map(({ title, subtitle, category, avatar, detail }) => ({
    title: lineOf(title),
    subtitle: lineOf(subtitle),
    category: lineOf(category),
    avatar: fileAddressOf(avatar),
    detail: isRecord(detail)
      ? {
          htmlPage: textOf(detail['htmlPage']),
          description: textOf(detail['description']),
          imgurl: fileAddressOf(detail['imgurl']),
        }
      : undefined,
  }));
}
