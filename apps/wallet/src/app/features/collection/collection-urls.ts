import { collectionUrl } from '../../core/platform/app-urls';
import { unknownIssuer } from '../certificates/reading/held-certificate';

export const brandUrl = (issuer: string): string =>
  `${collectionUrl}/brand-product-list/${encodeURIComponent(issuer || unknownIssuer)}`;

/** The `info` of the navigation by which a brand's list returns to the collection when nothing is left in it. */
export const leavesEmptyList = 'leavesEmptyList';
