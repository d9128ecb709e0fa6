import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { ReplaySubject, defer, from, switchMap, type Observable } from 'rxjs';
import { environment } from '../../../environments/environment';
import { ZerlinService } from '../../core/account/zerlin.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';

/** A link that leads on to the app, or to its page in the store. */
export interface DeepLink {
  url: string;
}

interface DeepLinkServiceRequest {
  userId?: string;
  zerlinLink: string;
}

/** Has the maker's deep-link service wrap links, so that they open in the app. Each link is wrapped once. */
@Injectable({ providedIn: 'root' })
export class BranchService {
  private readonly eventLogger = inject(EventLoggerService);
  private readonly http = inject(HttpClient);
  private readonly zerlin = inject(ZerlinService);
  private readonly wrapped = new Map<string, Observable<DeepLink>>();

  fetchGenericDeeplink(zerlinLink: string): Observable<DeepLink> {
    return this.once(zerlinLink, this.wrap('generic', zerlinLink));
  }

  /** Waits until the network's wallet is ready. */
  fetchDeepLinkForPassport(zerlinLink: string, network: Network): Observable<DeepLink> {
    const ready = defer(() => from(this.zerlin.getWalletInstance(network)));
    return this.once(zerlinLink, ready.pipe(switchMap(() => this.wrap('passport', zerlinLink))));
  }

  /** Asks at once, and answers whoever subscribes, however late. What failed is forgotten. */
  private once(zerlinLink: string, asking: Observable<DeepLink>): Observable<DeepLink> {
    const known = this.wrapped.get(zerlinLink);
    if (known) return known;
    const answer = new ReplaySubject<DeepLink>(1);
    this.wrapped.set(zerlinLink, answer);
    answer.subscribe({ error: () => this.wrapped.delete(zerlinLink) });
    asking.subscribe(answer);
    return answer;
  }

  private wrap(kind: 'generic' | 'passport', zerlinLink: string): Observable<DeepLink> {
    return defer(() => {
      const request: DeepLinkServiceRequest = { userId: this.eventLogger.getUserId(), zerlinLink };
      return this.http.post<DeepLink>(`${environment.deeplinkURL}/${kind}`, request);
    });
  }
}
