import { Injectable } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import type { ExternalContent } from '@zerlinprivate/wallet-shared-components/display';

/** The certificate that a tapped link belongs to, as its viewer sees it. */
export interface NftLinkInfo {
  /** Null while it is unknown, which counts as "not the owner". */
  isOwner: boolean | null;
  isPending: boolean;
  certificateId: ZerlinTokenId;
  network: Network;
  /** The viewer may still claim the certificate. */
  claimable: boolean;
}

/** Decides by its type what a tap on a brand's link does, wherever the link stands. */
@Injectable({ providedIn: 'root' })
export class ExternalContentService {
  async onLinkClick(_link: ExternalContent, _nftLinkInfo: NftLinkInfo): Promise<void> {
    // Not built yet.
  }
}
