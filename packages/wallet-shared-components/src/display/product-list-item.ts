import type { ZerlinTokenId } from '@zerlin/zerlinjs';

/** One tile in the list of a brand's products. */
export interface ProductListItem {
  name: string;
  description: string;
  brandName: string;
  brandLogo: string;
  /** The tile's background. */
  imgurl: string;
  /** The product itself, laid over the background. */
  cornerPicture?: string;
  certificateId: ZerlinTokenId | string;
  /** Scanned only, and not owned. */
  scanned: boolean;
}
