import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, it, onTestFinished } from 'vitest';
import { serveWallet } from './server.ts';

it('serves the app at each of its pages, and passes on what is for the sandbox', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'wallet-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  await writeFile(join(folder, 'index.html'), 'the app');
  const sandbox = createServer(async (asked, reply) => {
    reply.writeHead(201).end(`${asked.method} ${asked.url} ${await text(asked)}`);
  }).listen(0);
  onTestFinished(() => void sandbox.close());
  const server = await serveWallet(folder, `http://localhost:${(sandbox.address() as AddressInfo).port}`);
  onTestFinished(() => server.close());
  const ask = async (path: string, options?: RequestInit): Promise<[number, string]> => {
    const reply = await fetch(server.url + path, options);
    return [reply.status, await reply.text()];
  };

  expect(await ask('/proof/42,a.b%?x=1', { headers: { accept: 'text/html,*/*' } })).toEqual([200, 'the app']);
  expect(await ask('/assets/missing.json')).toEqual([404, '']);
  expect(await ask('/sandbox/faucet/a%20b?c=d', { method: 'POST', body: 'coins' })).toEqual([
    201,
    'POST /sandbox/faucet/a%20b?c=d coins',
  ]);
});
