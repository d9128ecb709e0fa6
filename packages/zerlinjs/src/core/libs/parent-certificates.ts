import { member } from '@quillon/cert';
import type { ContentDocument } from '../../models/documents.ts';
import { isRecord } from './helpers.ts';

export const hasParentCertificate = ({ parentCertificates }: ContentDocument): boolean =>
  Array.isArray(parentCertificates) && parentCertificates.length > 0;

/** Deep-merges the contents into a new one: later ones win, and arrays merge by index. */
export const certificateParentMerger = (contents: readonly (ContentDocument | undefined)[]): ContentDocument =>
  contents.reduce<unknown>(merge, {}) as ContentDocument;

/** A record and a list never merge with each other: `{length: 4e9}` must not be taken for a list. */
function merge(target: unknown, source: unknown): unknown {
  if (Array.isArray(source)) {
    const list: unknown[] = Array.isArray(target) ? target : [];
    return [...source.map((item, index) => merge(list[index], item)), ...list.slice(source.length)];
  }
  if (!isRecord(source)) return source === undefined ? target : source;

  const record = isRecord(target) ? target : {};
  const merged = Object.entries(source).map(([name, value]) => [name, merge(member(record, name), value)]);
  return { ...record, ...Object.fromEntries(merged) };
}
