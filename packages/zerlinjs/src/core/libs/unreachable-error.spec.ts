import { expect, it, onTestFinished, vi } from 'vitest';
import { ChainClient } from './chain-client/chain-client.ts';
import { fetchBody } from './http-client.ts';
import { UnreachableError } from './unreachable-error.ts';

const url = 'https://server.example';
const timeLimit = 50;

const silence: typeof fetch = (_, request) =>
  new Promise((_, reject) => {
    const { signal } = request!;
    signal!.addEventListener('abort', () => reject(signal!.reason as Error));
  });

it.each<[string, typeof fetch, boolean]>([
  ['the device is offline', () => Promise.reject(new TypeError('Failed to fetch')), true],
  ['the server is silent', silence, true],
  ['the server is down', async () => Response.json({}, { status: 500 }), false],
  ['the server refuses', async () => Response.json({ error: { code: 3, message: 'no' } }, { status: 403 }), false],
])('tells requests without an answer from others: %s', async (_, answer, isUnreachable) => {
  vi.stubGlobal('fetch', answer);
  onTestFinished(() => void vi.unstubAllGlobals());

  for (const ask of [() => fetchBody(url, {}, { timeLimit }), () => new ChainClient(url, { timeLimit }).getChainId()]) {
    const error: unknown = await ask().catch((it: unknown) => it);
    expect(error).toBeInstanceOf(Error);
    expect(error instanceof UnreachableError).toBe(isUnreachable);
  }
});
