import { once } from 'node:events';
import { generateKeyPair, signJWT } from '@walletconnect/relay-auth';
import { afterAll, afterEach, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { startServer, type Server } from '../server.ts';
import { Relay } from './relay.ts';

const path = '/sandbox/relay';
const project = '5e'.repeat(16);
const minute = 60;

let server: Server;
let relay: Relay;
let address: string;
beforeAll(async () => {
  server = await startServer();
  relay = new Relay(server.http, path);
  address = server.url.replace('http', 'ws') + path;
});
afterAll(() => server.stop());
afterEach(() => {
  vi.useRealTimers();
  relay.calm();
});

const tokenFor = (audience: string, lifetime = minute): Promise<string> =>
  signJWT('anything', audience, lifetime, generateKeyPair());

function connect(token: string, projectId = project): WebSocket {
  const socket = new WebSocket(`${address}?auth=${token}&projectId=${projectId}`);
  onTestFinished(() => socket.terminate());
  return socket;
}

async function openClient() {
  const socket = connect(await tokenFor(address));
  const received: { method?: string; params?: { data: { message: string } } }[] = [];
  socket.on('message', (data) => received.push(JSON.parse(String(data)) as object));
  await once(socket, 'open');
  return {
    call: (method: string, params: object) => socket.send(JSON.stringify({ id: 1, jsonrpc: '2.0', method, params })),
    messages: () =>
      received.filter(({ method }) => method === 'irn_subscription').map((each) => each.params!.data.message),
    replies: () => received.filter(({ method }) => !method),
  };
}

it.each([
  ['a client without a token', () => connect('')],
  [
    'a token that somebody else has signed',
    async () => connect((await tokenFor(address)).replace(/\.[^.]+$/, `.${'A'.repeat(86)}`)),
  ],
  ['a token for another relay', async () => connect(await tokenFor('wss://relay.localhost'))],
  ['a token of last week', async () => connect(await tokenFor(address, -7 * 24 * 60 * minute))],
  ['an unknown project', async () => connect(await tokenFor(address), 'mine')],
])('refuses %s', async (_, open) => {
  const [code] = (await once(await open(), 'close')) as [number];

  expect(code).toBe(3000);
});

it('keeps a message for a reader who comes before it expires', async () => {
  const sender = await openClient();
  sender.call('irn_publish', { topic: 'ours', message: 'short-lived', ttl: minute });
  sender.call('irn_publish', { topic: 'ours', message: 'long-lived', ttl: 10 * minute });
  await expect.poll(sender.replies).toHaveLength(2);

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * minute * 1000 });
  const reader = await openClient();
  reader.call('irn_subscribe', { topic: 'ours' });

  await expect.poll(reader.messages).toEqual(['long-lived']);
  expect(sender.messages()).toEqual([]);
});

it('can go down, with all its connections', async () => {
  const socket = connect(await tokenFor(address));
  await once(socket, 'open');

  relay.goDown();

  await once(socket, 'close');
  expect(await once(connect(await tokenFor(address)), 'error')).toMatchObject([
    { message: expect.stringContaining('503') },
  ]);
  relay.heal();
  await once(connect(await tokenFor(address)), 'open');
});
