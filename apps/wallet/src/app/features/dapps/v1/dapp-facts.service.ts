import { Injectable, inject } from '@angular/core';
import { parseUrl } from '../../../core/helpers/parse-url';
import { VerifiedSitesService } from '../signing/verified-sites.service';
import type { PeerMeta } from './session-record';

/** What each modal tells of the app that asks. */
export interface DappFacts {
  logo: string;
  website: string;
  isVerified: boolean;
}

@Injectable({ providedIn: 'root' })
export class DappFactsService {
  private readonly verifiedSites = inject(VerifiedSitesService);

  async getPeerMetaXZerlinMeta(peerMeta: PeerMeta | null): Promise<DappFacts> {
    const url = parseUrl(peerMeta?.url ?? '');
    const verified = url && (await this.verifiedSites.list()).find((site) => site.url === url.host);
    return {
      logo: verified?.img ?? '',
      website: url?.hostname || peerMeta?.name || '',
      isVerified: !!verified,
    };
  }
}
