import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import { ChinaService } from './china.service';
import { askOnce, fetchReply } from './requests';

/** Routes the SDK's requests through the maker's proxy in China, where their hosts are unreachable. */
@Injectable({ providedIn: 'root' })
export class ProxyService {
  private readonly china = inject(ChinaService);
  private readonly http = inject(HttpClient);

  /** An arrow function, because the SDK calls it unbound before each request. */
  readonly requestInterceptor = async <Config>(
    url: string,
    config: Config,
  ): Promise<{ url: string; config: Config }> => {
    return { url: await this.proxify(url), config };
  };

  /** If a lookup fails the URL is returned unchanged: the direct request may still succeed. */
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
  readonly getProxifyAuthorizedDomain = askOnce(() =>
    fetchReply(
      v.array(v.string()),
      this.http.get(environment.proxyAuthorizedDomain, { timeout: 5000, cache: 'no-cache' }),
    ),
  );
}
