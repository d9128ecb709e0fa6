import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { ReplaySubject, defer, switchMap, type Observable } from 'rxjs';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import { ZerlinService } from '../../core/account/zerlin.service';
import { fetchReply } from '../../core/platform/requests';
import { EventLoggerService } from '../../core/reporting/event-logger.service';

/** A link that leads on to the app, or to its page in the store. */
const DeepLinkReply = v.looseObject({ url: v.pipe(v.string(), v.nonEmpty()) });
export type DeepLink = v.InferOutput<typeof DeepLinkReply>;

interface DeepLinkServiceRequest {
  userId?: string;
  zerlinLink: string;
}

/** Has the maker's deep-link service wrap links so that they open in the app. The results are cached. */
@Injectable({ providedIn: 'root' })
export class BranchService {
  private readonly eventLogger = inject(EventLoggerService);
  private readonly http = inject(HttpClient);
  private readonly zerlin = inject(ZerlinService);
  private readonly wrapped = new Map<string, Observable<DeepLink>>();

  fetchGenericDeeplink(zerlinLink: string): Observable<DeepLink> {
    return this.cached(zerlinLink, this.wrap('generic', zerlinLink));
  }

  /** Waits until the network's wallet is ready. */
  fetchDeepLinkForPassport(zerlinLink: string, network: Network): Observable<DeepLink> {
    const ready = defer(() => this.zerlin.waitForWallet(network));
    return this.cached(zerlinLink, ready.pipe(switchMap(() => this.wrap('passport', zerlinLink))));
  }

  /** Sends the request at once and replays its result to later subscribers. Failures are not cached. */
  private cached(zerlinLink: string, request: Observable<DeepLink>): Observable<DeepLink> {
    const known = this.wrapped.get(zerlinLink);
    if (known) return known;
    const answer = new ReplaySubject<DeepLink>(1);
    this.wrapped.set(zerlinLink, answer);
    answer.subscribe({ error: () => this.wrapped.delete(zerlinLink) });
    request.subscribe(answer);
    return answer;
  }

  private wrap(kind: 'generic' | 'passport', zerlinLink: string): Observable<DeepLink> {
    return defer(() => {
      const request: DeepLinkServiceRequest = { userId: this.eventLogger.getUserId(), zerlinLink };
      return fetchReply(DeepLinkReply, this.http.post(`${environment.deeplinkURL}/${kind}`, request));
    });
  }
}
