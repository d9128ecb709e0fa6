import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { inspect } from 'node:util';
import { of } from 'rxjs';
import * as v from 'valibot';
import { afterEach, expect, it, vi } from 'vitest';
import { fetchReply, timeoutInterceptor } from './requests';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it.each([
  [undefined, 30_000],
  [5000, 5000],
  [60_000, 60_000],
])('a request with the timeout %s to a silent server fails after %i ms', async (timeout, limit) => {
  vi.useFakeTimers();
  vi.stubGlobal(
    'fetch',
    (_url: string, { signal }: RequestInit) => new Promise((_, reject) => signal!.addEventListener('abort', reject)),
  );
  TestBed.configureTestingModule({ providers: [provideHttpClient(withInterceptors([timeoutInterceptor]))] });
  const error = vi.fn();
  TestBed.inject(HttpClient).get('/silent', { timeout }).subscribe({ error });

  await vi.advanceTimersByTimeAsync(limit - 1);
  expect(error).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(error).toHaveBeenCalledOnce();
});

it.each([
  [{ mnemonic: 'sesame' }, 'cipher'],
  [{ cipher: ['sesame'] }, 'cipher'],
  ['sesame', 'its body'],
])('the reply %j is refused by an error that does not quote it', async (reply, where) => {
  const error = await fetchReply(v.looseObject({ cipher: v.string() }), of(reply)).catch((error: unknown) => error);

  expect(String(error)).toContain(`${where} is missing or invalid`);
  expect(inspect(error, { depth: null })).not.toContain('sesame');
});
