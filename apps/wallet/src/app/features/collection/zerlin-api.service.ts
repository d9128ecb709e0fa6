import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { IdentityDocument } from '@zerlin/zerlinjs';
import { firstValueFrom, map, switchMap, type Observable } from 'rxjs';
import * as v from 'valibot';
import { getNetworkOfType } from '../../../config/chain-types';
import { environment } from '../../../environments/environment';
import { UserService } from '../../core/account/user.service';
import { ZerlinService, walletTimeout } from '../../core/account/zerlin.service';
import { addressPattern, checksumAddress } from '../../core/helpers/checksum-address';
import { urlOf } from '../../core/helpers/url-of';
import { parseReply, validEntriesOf } from '../../core/platform/requests';
import { IndexedIdentity } from '../certificates/indexing/indexing-records';

const PartnerIdentity = v.looseObject({
  address: v.pipe(v.string(), v.regex(addressPattern), v.transform(checksumAddress)),
  data: v.fallback(IndexedIdentity, {} as IdentityDocument),
});
/** A brand as the maker's API lists it. Nothing of it is checked against the chain. */
export type PartnerIdentity = v.InferOutput<typeof PartnerIdentity> & { network: Network };

/** The maker's directory of brands, and the requests for brands that are not in it yet. */
@Injectable({ providedIn: 'root' })
export class ZerlinApiService {
  private readonly http = inject(HttpClient);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  /** The brands on the network that the wallet works on, in the API's order. Unsubscribing aborts the request. */
  getIdentities(): Observable<PartnerIdentity[]> {
    const listOn = (network: Network): Observable<PartnerIdentity[]> =>
      this.http.get(urlOf(environment.zerlinApi.url, 'identity', network, 'identities')).pipe(
        map((reply) => parseReply(validEntriesOf(PartnerIdentity), reply)),
        map((brands) => brands.map((brand) => ({ ...brand, network }))),
      );
    return this.user.$chainType.getOnce().pipe(switchMap((chainType) => listOn(getNetworkOfType(chainType))));
  }

  /** Asks the maker to tell this wallet once the brand has joined. */
  async askForNewBrand(brand: string): Promise<void> {
    const address = await this.zerlin.waitForAddress(walletTimeout);
    // The reply is empty or JSON, and not read. Anything else, such as the login page of a hotspot, makes this fail.
    await firstValueFrom(this.http.post(`${environment.walletApi.url}/brand/subscribe`, { address, brand }));
  }
}
