import {
  HttpBackend,
  HttpErrorResponse,
  HttpHeaderResponse,
  HttpHeaders,
  HttpResponse,
  type HttpRequest,
} from '@angular/common/http';
import { defer, startWith } from 'rxjs';

/** Stands in for every server of `HttpClient`, for tests of polls and retries. */
export class FakeServer {
  /** Gives the body of the reply, or a promise of it; `failure(…)` for an error reply. */
  reply: (url: string, request: HttpRequest<unknown>) => unknown = () => [];
  /** The reply's headers, which come at once, before the body. */
  headers: () => Record<string, string> = () => ({});
  /** The status that comes with the headers. `reply` must fit it. */
  status: (url: string) => number = () => 200;
  readonly requests: HttpRequest<unknown>[] = [];

  readonly provider = { provide: HttpBackend, useValue: this };

  get urls(): string[] {
    return this.requests.map(({ urlWithParams }) => urlWithParams);
  }

  handle(request: HttpRequest<unknown>) {
    const headers = new HttpHeaders(this.headers());
    const status = this.status(request.urlWithParams);
    this.requests.push(request);
    const $body = defer(async () => {
      const reply = await this.reply(request.urlWithParams, request);
      const body = request.responseType === 'text' && typeof reply !== 'string' ? JSON.stringify(reply) : reply;
      return new HttpResponse({ body, headers });
    });
    return $body.pipe(startWith(new HttpHeaderResponse({ headers, status })));
  }
}

/** Status 0 means that no reply came. */
export const failure = (status = 500, body?: unknown): Promise<never> =>
  Promise.reject(new HttpErrorResponse({ status, error: body }));
