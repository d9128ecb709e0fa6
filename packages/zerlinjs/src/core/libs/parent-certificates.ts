import merge from 'lodash-es/merge.js';
import type { ContentDocument } from '../../models/documents.ts';

export const hasParentCertificate = ({ parentCertificates }: ContentDocument): boolean =>
  Boolean(parentCertificates?.length);

/** Lays the contents over each other, first to last; lists merge by position. */
export const certificateParentMerger = (contents: readonly (ContentDocument | undefined)[]): ContentDocument =>
  merge({}, ...contents) as ContentDocument;
