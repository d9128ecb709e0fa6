import merge from 'lodash-es/merge.js';
import type { ContentDocument } from '../../models/documents.ts';

export const hasParentCertificate = ({ parentCertificates }: ContentDocument): boolean =>
  Boolean(parentCertificates?.length);

/** Deep-merges the contents: later ones win, and arrays merge by index. */
export const certificateParentMerger = (contents: readonly (ContentDocument | undefined)[]): ContentDocument =>
  merge({}, ...contents) as ContentDocument;
