import { startChains, type NetworkChain } from '@zerlin/sandbox/chain';
import { startServer, type Server } from '@zerlin/sandbox/server';
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { afterAll, beforeAll, beforeEach, afterEach, expect, it, vi } from 'vitest';
import { WebSocketServer, type WebSocket } from 'ws';
import { executeStrategies } from '../strategies/execute-strategies.ts';

const owner = `0x${'a'.repeat(40)}` as const;
let server: Server;
let chains: ReturnType<typeof startChains>;
let chain: NetworkChain;
let sockets: WebSocketServer;

beforeAll(async () => {
  server = await startServer();
  chains = startChains(server);
  chain = await chains.of('polygon');
});
afterAll(async () => {
  await chains.stop();
  await server.stop();
});
beforeEach(async () => {
  sockets = new WebSocketServer({ port: 0 });
  await once(sockets, 'listening');
});
afterEach(() => {
  vi.useRealTimers();
  sockets.close();
});

/** Whether somebody enters a room for owners of a coin, whose node is asked by WebSocket. */
async function enter(answer: (socket: WebSocket, question: string) => unknown): Promise<boolean> {
  sockets.on('connection', (socket) => socket.on('message', (data) => answer(socket, String(data))));
  const coins = await chain.deployed('PlainErc20', 'Alphabet', 'ABC', 18);
  await chain.send(chain.accounts.maker.privateKey, coins, 'mint', [owner, 5n]);
  const chainId = `ws://localhost:${(sockets.address() as AddressInfo).port}`;
  const params = { tokens: [{ address: coins.address, chainId }], minBalance: '5' };
  return (await executeStrategies([[{ name: 'erc-20-balance-of', params, addresses: [owner] }]])).isAuthorized;
}

const allClosed = () => vi.waitFor(() => expect(sockets.clients.size).toBe(0), 5000);

it('A room’s check can name its node by a WebSocket’s address, and leaves no connection open', async () => {
  const isAuthorized = await enter(async (socket, question) => {
    const reply = await fetch(chain.nodeUrl, {
      method: 'POST',
      body: question,
      headers: { 'content-type': 'application/json' },
    });
    socket.send(await reply.text());
  });

  expect(isAuthorized).toBe(true);
  await allClosed();
});

/** Goes on until the connection ends. */
async function sendForEver(socket: WebSocket, options: { fin: boolean }): Promise<void> {
  const megabyte = ' '.repeat(1_000_000);
  for (let sent = 0; socket.readyState === socket.OPEN; sent++) {
    expect(sent).toBeLessThan(60); // some are still on the way when the reader has had enough
    await new Promise((done) => socket.send(megabyte, options, done));
  }
}

it.each<[string, (socket: WebSocket) => unknown]>([
  ['ends the connection', (socket) => socket.close()],
  ['breaks it off', (socket) => socket.terminate()],
  ['talks nonsense', (socket) => socket.send('Hello')],
  ['talks nonsense for ever', (socket) => sendForEver(socket, { fin: true })],
  ['sends an answer without end', (socket) => sendForEver(socket, { fin: false })],
])('Nobody enters if the node %s', async (_, answer) => {
  await expect(enter(answer)).rejects.toThrow();
  await allClosed();
});

it('Nobody waits longer than half a minute for a node that does not answer', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const entering = expect(enter(() => undefined)).rejects.toThrow('took too long');
  await expect.poll(() => sockets.clients.size).toBe(4);
  await vi.advanceTimersByTimeAsync(30_000);
  await entering;
  await allClosed();
});
