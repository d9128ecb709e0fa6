import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import * as v from 'valibot';
import { environment } from '../../../../environments/environment';
import { fetchReply, validEntriesOf } from '../../../core/platform/requests';

/**
 * `url` is a site's host name, `img` its logo. The modals show no logo that an app sends itself: that could freeze the
 * wallet, at each start again.
 */
export type VerifiedSite = v.InferOutput<typeof VerifiedSite>;
const VerifiedSite = v.looseObject({ url: v.string(), img: v.fallback(v.optional(v.string()), undefined) });

/** A dApp's modal waits for the list. */
const timeLimit = 5_000;

/** The dApps that the maker has verified. */
@Injectable({ providedIn: 'root' })
export class VerifiedSitesService {
  private readonly http = inject(HttpClient);

  /** Empty when the list can't be read: then no site counts as verified. */
  async list(): Promise<VerifiedSite[]> {
    const request = this.http.get(environment.walletConnectVerified, { timeout: timeLimit, cache: 'no-cache' });
    return fetchReply(validEntriesOf(VerifiedSite), request).catch(() => []);
  }
}
