import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { expect, it, vi } from 'vitest';
import { environment } from '../../../environments/environment';
import { ProxyService } from './proxy.service';

const { base } = environment.requestProxy;
const settle = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));

async function ask(urls: string[], country: string | null, authorized?: string[]): Promise<string[]> {
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const proxy = TestBed.inject(ProxyService);
  const server = TestBed.inject(HttpTestingController);

  const answers = Promise.all(urls.map((url) => proxy.proxify(url)));
  const lookup = server.expectOne(environment.countryUrl); // one lookup for all URLs
  if (country === null) lookup.error(new ProgressEvent('offline'));
  else lookup.flush({ country });
  await settle();
  if (authorized) server.expectOne(environment.proxyAuthorizedDomain).flush(authorized);
  server.verify();
  return answers;
}

it('goes by way of the proxy in China, to the hosts that it serves and no others', async () => {
  const direct = ['https://my.issuer.example/', 'https://issuer.example.net/', 'https://other.example/?issuer.example'];
  const link = 'https://issuer.example/rpc?to=https://a.example';

  expect(await ask([link, '/assets/a.json', ...direct], 'cn', ['issuer.example', 'localhost'])).toEqual([
    `${base}/issuer.example/rpc?to=https://a.example`,
    `${base}//assets/a.json`,
    ...direct,
  ]);
});

it('asks again a minute after a reply of another form', async () => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  const proxy = TestBed.inject(ProxyService);
  const server = TestBed.inject(HttpTestingController);
  const answer = async (url: string, reply: object): Promise<string> => {
    const proxied = proxy.proxify('https://issuer.example/');
    await vi.advanceTimersByTimeAsync(0);
    server.expectOne(url).flush(reply);
    return proxied;
  };
  const busy = { message: 'Too many requests' };

  await answer(environment.countryUrl, busy);
  expect(await proxy.proxify('https://issuer.example/')).toBe('https://issuer.example/');
  await vi.advanceTimersByTimeAsync(60_000);
  const waiting = answer(environment.countryUrl, { country: 'CN' });
  await vi.advanceTimersByTimeAsync(0);
  server.expectOne(environment.proxyAuthorizedDomain).flush(busy);
  await waiting;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await answer(environment.proxyAuthorizedDomain, ['issuer.example'])).toBe(`${base}/issuer.example/`);
  vi.useRealTimers();
});

it('changes nothing elsewhere, nor when the country is unknown', async () => {
  const urls = ['https://issuer.example/a', 'https://issuer.example/b'];

  expect(await ask(urls, 'FR')).toEqual(urls);
  TestBed.resetTestingModule();
  expect(await ask(urls, null)).toEqual(urls);
});
