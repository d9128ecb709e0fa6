import { deployment } from '@zerlin/deployment';
import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { web3Factory } from './web3-factory.ts';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
  vi.stubGlobal('fetch', sandbox.fetch);
});
afterAll(() => sandbox.stop());

it('reaches the deployment’s node of a chain, a node by its URL, and a public node of any other chain', async () => {
  expect((await web3Factory('137')).url).toBe(deployment.roomChains.checkNodes['137']);
  expect((await web3Factory('https://node.example')).url).toBe('https://node.example');
  expect(await (await web3Factory('1337')).getChainId()).toBe(1337);
});

it('reads the public list of chains once for many checks', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 });
  const request = vi.fn(sandbox.fetch);
  vi.stubGlobal('fetch', request);
  await Promise.all(Array.from({ length: 10 }, () => web3Factory('1337')));
  await web3Factory('1337');
  vi.useRealTimers();
  expect(request).toHaveBeenCalledTimes(1);
});

it.each(['56', 'wss://node.example', 'constructor', ''])('finds no chain "%s"', async (chainId) => {
  await expect(web3Factory(chainId)).rejects.toThrow('Chain not found');
});
