import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import { ChinaService } from './china.service';
import { fetchReply } from './requests';

/** Sends the SDK's requests by way of the maker's proxy where their hosts can't be reached directly. */
@Injectable({ providedIn: 'root' })
export class ProxyService {
  private readonly china = inject(ChinaService);
  private readonly http = inject(HttpClient);
  private authorizedDomains?: Promise<string[]>;

  /** The SDK calls it, alone, before each of its requests. */
  readonly requestInterceptor = async <Config>(
    url: string,
    config: Config,
  ): Promise<{ url: string; config: Config }> => {
    return { url: await this.proxify(url), config };
  };

  /** A lookup that fails leaves the address as it is: the request may well succeed. */
  async proxify(url: string): Promise<string> {
    try {
      if (!(await this.china.isChina())) return url;
      const { hostname } = new URL(url, environment.requestProxy.placeholderOrigin);
      if (!(await this.getProxifyAuthorizedDomain()).includes(hostname)) return url;
      return `${environment.requestProxy.base}/${url.replace('https://', '')}`;
    } catch {
      return url;
    }
  }

  /** The hosts that the proxy passes requests on to. */
  getProxifyAuthorizedDomain(): Promise<string[]> {
    return (this.authorizedDomains ??= fetchReply(
      v.array(v.string()),
      this.http.get(environment.proxyAuthorizedDomain, { timeout: 5000 }),
    ));
  }
}
