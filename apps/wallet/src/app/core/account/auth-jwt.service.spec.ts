import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting, type TestRequest } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { TranslateService, provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { environment } from '../../../environments/environment';
import { AuthJWTService } from './auth-jwt.service';

const url = `${environment.jwtAuthUrl}/auth/getJWT/recaptcha`;
const { v2Key, v3Key } = environment.captcha;
const refused = { status: 403, statusText: 'Forbidden' };

let http: HttpTestingController;
/** What the check box has answered. */
let response: string;
const recaptcha = {
  ready: vi.fn(),
  execute: vi.fn(),
  render: vi.fn(),
  reset: vi.fn(() => void (response = '')),
  getResponse: vi.fn((widget: number) => (widget === 7 ? response : 'of another box')),
};
const shown = (id: string): boolean => !document.getElementById(id)!.hidden;

/** Asks for a token, and lets the captcha's script load or fail. */
function ask(event: 'load' | 'error' = 'load'): Promise<string> {
  const answer = TestBed.inject(AuthJWTService).authJwtGetter('wallet token', 'polygon');
  answer.catch(() => undefined);
  document.head.querySelector('script')?.dispatchEvent(new Event(event));
  return answer;
}

async function nextRequest(): Promise<TestRequest> {
  await vi.advanceTimersByTimeAsync(0);
  return http.expectOne(url);
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  vi.stubGlobal('grecaptcha', recaptcha);
  recaptcha.ready.mockImplementation((then: () => void) => then());
  recaptcha.execute.mockResolvedValue('v3 token');
  recaptcha.render.mockReturnValue(7);
  document.body.innerHTML = `
    <div id="recaptchaV2-overlay" hidden></div>
    <div id="recaptchaV2-container" hidden tabindex="-1"><p></p><div id="recaptchaV2"></div></div>
    <app-root></app-root>`;
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideHttpClientTesting(), provideTranslateService({ lang: 'en-US' })],
  });
  TestBed.inject(TranslateService).setTranslation('en-US', { recaptcha: { paragraph: 'Please check the box' } });
  http = TestBed.inject(HttpTestingController);
});

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  document.head.querySelector('script')?.remove();
  http.verify();
});

it('exchanges the access token and the captcha token for a JWT', async () => {
  const answer = ask();
  const sent = await nextRequest();
  sent.flush('a.b.c');
  const { request } = sent;

  expect(request.body).toEqual({ network: 'polygon' });
  expect(request.headers.get('aat')).toBe('wallet token');
  expect(request.headers.get('authorization')).toBe('recaptchaV3 v3 token');
  expect(recaptcha.execute).toHaveBeenCalledWith(v3Key, { action: 'submit' });
  expect(await answer).toBe('a.b.c');
});

it('has the user check a box when the service asks for it, each time anew', async () => {
  for (const token of ['first', 'second']) {
    response = '';
    const answer = ask();
    (await nextRequest()).flush({ action: 'retryWithV2' }, refused);
    await vi.advanceTimersByTimeAsync(60_000);

    expect(shown('recaptchaV2-overlay') && shown('recaptchaV2-container')).toBe(true);
    expect(document.getElementById('recaptchaV2-container')!.textContent).toBe('Please check the box');
    expect(document.querySelector('app-root')!.hasAttribute('inert')).toBe(true);

    response = token;
    await vi.advanceTimersByTimeAsync(1000);
    expect(shown('recaptchaV2-overlay') || shown('recaptchaV2-container')).toBe(false);
    expect(document.querySelector('app-root')!.hasAttribute('inert')).toBe(false);

    const second = await nextRequest();
    expect(second.request.headers.get('authorization')).toBe(`recaptchaV2 ${token}`);
    second.flush('a.b.c');
    expect(await answer).toBe('a.b.c');
  }
  expect(recaptcha.render).toHaveBeenCalledExactlyOnceWith(
    document.getElementById('recaptchaV2'),
    expect.objectContaining({ sitekey: v2Key }),
  );
});

it('gives the token of a check box only to the latest request', async () => {
  response = '';
  const answers: Promise<string>[] = [];
  for (let i = 0; i < 2; i++) {
    answers.push(ask());
    (await nextRequest()).flush({ action: 'retryWithV2' }, refused);
    await vi.advanceTimersByTimeAsync(1500);
  }
  expect(await answers[0]).toBe('JWT_FAILED');
  expect(shown('recaptchaV2-overlay') && document.querySelector('app-root')!.hasAttribute('inert')).toBe(true);

  response = 'token';
  await vi.advanceTimersByTimeAsync(1000);
  (await nextRequest()).flush('a.b.c');
  expect(await answers[1]).toBe('a.b.c');
  expect(shown('recaptchaV2-overlay')).toBe(false);
});

it.each<[string, () => void, (() => Promise<void>) | undefined, string]>([
  ['the captcha never gets ready', () => recaptcha.ready.mockReturnValue(undefined), undefined, 'RECAPTCHA_TIMEOUT'],
  ['the captcha fails', () => recaptcha.execute.mockRejectedValue(new Error('no')), undefined, 'RECAPTCHA_FAILED'],
  [
    'the captcha never answers',
    () => recaptcha.execute.mockReturnValue(new Promise(() => undefined)),
    undefined,
    'RECAPTCHA_FAILED',
  ],
  [
    'its empty token is refused',
    () => recaptcha.execute.mockResolvedValue(''),
    async () => (await nextRequest()).flush({ action: 'retryWithV2' }, refused),
    'RECAPTCHA_FAILED',
  ],
  [
    'the service refuses without a word',
    () => undefined,
    async () => (await nextRequest()).flush(null, refused),
    'JWT_FAILED',
  ],
  [
    'the service answers with something else',
    () => undefined,
    async () => (await nextRequest()).flush({ token: 'a.b.c' }),
    'JWT_FAILED',
  ],
  [
    'the check box can’t be drawn',
    () =>
      recaptcha.render.mockImplementation(() => {
        throw new Error('no');
      }),
    async () => (await nextRequest()).flush({ action: 'retryWithV2' }, refused),
    'JWT_FAILED',
  ],
  [
    'the check box loses its server',
    () => {
      response = '';
      recaptcha.render.mockImplementation((_element, { 'error-callback': fail }) => {
        setTimeout(fail, 5000);
        return 7;
      });
    },
    async () => (await nextRequest()).flush({ action: 'retryWithV2' }, refused),
    'JWT_FAILED',
  ],
])('answers with a code when %s', async (_what, prepare, reply, code) => {
  prepare();
  const answer = ask();
  await reply?.();
  await vi.advanceTimersByTimeAsync(15_000);

  expect(await answer).toBe(code);
  expect(shown('recaptchaV2-overlay')).toBe(false);
});

it('fails when the captcha can’t be loaded, and loads it again the next time', async () => {
  await expect(ask('error')).rejects.toThrow('could not be loaded');

  const answer = ask();
  (await nextRequest()).flush('a.b.c');
  expect(await answer).toBe('a.b.c');
});
