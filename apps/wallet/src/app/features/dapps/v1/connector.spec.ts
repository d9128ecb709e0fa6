import Dapp from '@walletconnect/client';
import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { firstValueFrom } from 'rxjs';
import { afterAll, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { BridgeSocket, socketAddress } from './bridge-socket';
import { Connector, resumeFarewell, type CallRequest } from './connector';
import { encrypt } from './message-cipher';
import { readFarewell, readSession, sessionOfUri } from './session-record';

declare const jsdom: { reconfigure(settings: { url: string }): void };

const account = '0x9858EfFD232B4033E47d90003D41EC34EcaEda94';
const walletMeta = { name: 'Wallet', url: 'https://wallet.example', description: '', icons: [''] };

let sandbox: Sandbox;

beforeAll(async () => {
  sandbox = await startSandbox();
  jsdom.reconfigure({ url: sandbox.url }); // a bridge without encryption must be on the page's own host
});
afterAll(() => sandbox.stop());
beforeEach(() => {
  localStorage.clear();
});

/** An app with the protocol's usual client. Its code waits to be scanned. */
async function openDapp(chainId?: number, meta?: object) {
  const dapp = new Dapp({ bridge: `${sandbox.url}/sandbox/bridge`, storageId: 'dapp' });
  if (meta) Object.assign(dapp, { _clientMeta: meta }); // in a page, the library takes the page's own
  onTestFinished(() => dapp.transportClose());
  await dapp.createSession({ chainId });
  return dapp;
}

function connect(uri: string): Connector {
  const connector = new Connector(sessionOfUri(uri, walletMeta));
  onTestFinished(() => connector.killSession());
  return connector;
}

async function openSession() {
  const dapp = await openDapp(137);
  const connector = connect(dapp.uri);
  await firstValueFrom(connector.$sessionRequest);
  await connector.approveSession({ chainId: 137, accounts: [account] });
  await expect.poll(() => dapp.connected).toBe(true);
  return { dapp, connector };
}

/** Waits until the app is back. It loses what it sends before it has noticed. */
async function cutConnections(dapp: Dapp): Promise<void> {
  sandbox.services.bridge.dropConnections();
  for (const connected of [false, true]) {
    await expect.poll(() => dapp['_transport'].connected, { timeout: 5000 }).toBe(connected);
  }
}

it('tells who asks for which chain, and the app learns the account', async () => {
  const dapp = await openDapp(137);
  const connector = connect(dapp.uri);
  expect(await firstValueFrom(connector.$sessionRequest)).toEqual({ chainId: 137 });
  expect(connector.session).toMatchObject({ handshakeId: dapp.handshakeId, peerId: dapp.clientId });

  await connector.approveSession({ chainId: 137, accounts: [account] });
  await expect.poll(() => dapp.connected).toBe(true);
  expect(dapp).toMatchObject({ accounts: [account], chainId: 137, peerMeta: walletMeta });
});

it('passes requests on, and the answers back', async () => {
  const { dapp, connector } = await openSession();
  connector.$callRequest.subscribe(({ id, method, params }) => {
    if (method === 'eth_sign') void connector.rejectRequest(id, 'Rejected by user');
    else void connector.approveRequest(id, `${method} ${JSON.stringify(params)}`);
  });
  const asked = [
    dapp.sendCustomRequest({ method: 'eth_signTypedData', params: ['ü', {}] }),
    dapp.sendCustomRequest({ method: 'eth_sign', params: [] }),
  ];
  expect(await asked[0]).toBe('eth_signTypedData ["ü",{}]');
  await expect(asked[1]).rejects.toThrow('Rejected by user');
});

it('is stored while it is approved, and goes on from there', async () => {
  const { dapp, connector } = await openSession();
  await connector.updateSession({ chainId: 1 });
  await expect.poll(() => dapp.chainId).toBe(1);
  expect(readSession()).toEqual(connector.session);
  expect(connector.session).toMatchObject({ chainId: 1, accounts: [account] });

  connector['socket'].close(); // the wallet ends
  await cutConnections(dapp);
  const restored = new Connector(readSession()!);
  restored.$callRequest.subscribe(({ id }) => void restored.approveRequest(id, '0x01'));
  expect(await dapp.sendCustomRequest({ method: 'personal_sign', params: ['0x61', account] })).toBe('0x01');

  await dapp.killSession();
  await firstValueFrom(restored.$disconnect);
  expect(readSession()).toBeUndefined();
});

it.each([
  ['refuses', (connector: Connector) => connector.rejectSession('User rejected session request')],
  ['leaves', (connector: Connector) => connector.killSession()],
])('the app learns that the wallet %s', async (_, end) => {
  const dapp = await openDapp();
  const disconnected = vi.fn();
  dapp.on('disconnect', disconnected);
  const connector = connect(dapp.uri);
  expect(await firstValueFrom(connector.$sessionRequest)).toEqual({ chainId: null });

  await end(connector);
  await expect.poll(() => disconnected.mock.calls.length).toBe(1);
  expect(connector.connected).toBe(false);
});

it('tells the app of an end that came while the wallet was offline, even after a restart', async () => {
  const { dapp, connector } = await openSession();
  sandbox.services.bridge.goDown();
  onTestFinished(() => sandbox.services.bridge.heal());
  await connector.killSession();
  connector['socket']['state'] = 'closed'; // the wallet ends
  expect(readSession()).toBeUndefined();

  sandbox.services.bridge.heal();
  expect(dapp.connected).toBe(true);
  resumeFarewell();
  await expect.poll(() => dapp.connected, { timeout: 5000 }).toBe(false);
  await expect.poll(readFarewell).toBeUndefined();
});

it('gets each request once, also those of a time without network', async () => {
  const { dapp, connector } = await openSession();
  const received: string[] = [];
  connector.$callRequest.subscribe(({ id, method }) => {
    received.push(method);
    void connector.approveRequest(id, method);
  });
  const ask = (method: string) => dapp.sendCustomRequest({ id: 1, method, params: [] }); // apps use an id again

  expect(await ask('first')).toBe('first');
  connector.reconnect(); // two sockets for a while, and the bridge sends to both
  expect(await ask('second')).toBe('second');
  await cutConnections(dapp);
  expect(await ask('third')).toBe('third');
  expect(received).toEqual(['first', 'second', 'third']);
});

it('keeps an answer until the network is back', async () => {
  const { dapp, connector } = await openSession();
  const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const answered = vi.fn();
  dapp.sendCustomRequest({ method: 'eth_sign', params: [] }).then(answered, answered);
  const { id } = await firstValueFrom(connector.$callRequest);
  await connector.approveRequest(id, '0x01');

  network.mockRestore();
  expect(answered).not.toHaveBeenCalled();
  connector.reconnect();
  await expect.poll(() => answered.mock.lastCall).toEqual(['0x01']);
});

it.each([
  ['is down', () => sandbox.services.bridge.goDown()],
  ['takes the connection, and nothing else', () => sandbox.services.bridge.fail('*', 'silent')],
])('an approval is kept while the bridge %s, also when the app is killed', async (_, harm) => {
  onTestFinished(() => sandbox.services.bridge.heal());
  const dapp = await openDapp(137);
  const connector = connect(dapp.uri);
  await firstValueFrom(connector.$sessionRequest);
  const delivered = vi.fn();

  harm();
  await connector.approveSession({ chainId: 137, accounts: [account] });
  connector.$delivered.subscribe(delivered);
  await expect.poll(() => readSession()?.unsent).toHaveLength(1);
  Object.assign(connector['socket'], { state: 'closed' }); // killed
  expect([delivered.mock.calls.length, dapp.connected]).toEqual([0, false]);

  sandbox.services.bridge.heal();
  const restored = new Connector(readSession()!);
  onTestFinished(() => restored.killSession());
  await expect.poll(() => dapp.connected, { timeout: 5000 }).toBe(true);
  await firstValueFrom(restored.$delivered);
  expect(readSession()).toMatchObject({ connected: true, unsent: [] });
});

it('an app can not fill the storage, in which the wallet keeps other things', async () => {
  const long = 'long '.repeat(100_000);
  const site = { name: 'Harbour', url: 'https://harbour.example' };
  const icons = Array<string>(10_000).fill('https://harbour.example/icon.png');
  const dapp = await openDapp(1, { ...site, description: long, icons });
  const connector = connect(dapp.uri);
  await firstValueFrom(connector.$sessionRequest);
  await connector.approveSession({ chainId: 1, accounts: [account] });
  expect(readSession()).toMatchObject({ peerMeta: { ...site, icons: icons.slice(0, 1) } });
  expect(localStorage.getItem('walletconnect')!.length).toBeLessThan(10_000);

  sandbox.services.bridge.fail('*', 'silent');
  onTestFinished(() => sandbox.services.bridge.heal());
  await connector.approveRequest(1, long);
  expect(localStorage.getItem('walletconnect')!.length).toBeLessThan(10_000);
});

it('a session ends, also for the next start, when more comes than the wallet can read', async () => {
  const { connector } = await openSession();
  const { bridge, clientId } = connector.session;
  const socket = new BridgeSocket(socketAddress(bridge)!, [], () => undefined);
  onTestFinished(() => socket.close());

  socket.publish(clientId, 'x'.repeat(10_000_000));

  await firstValueFrom(connector.$disconnect);
  expect([readSession(), readFarewell()]).toEqual([undefined, undefined]);
});

it.each<[string, (connector: Connector) => unknown]>([
  ['once the phone wakes up', (connector) => connector.reconnect()],
  ['after half a minute', () => vi.advanceTimersByTime(30_000)],
])('gives up a connection that the bridge has not accepted, %s', async (_, goOn) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  const { bridge } = sandbox.services;
  const { dapp, connector } = await openSession();
  connector['socket'].close(); // the wallet ends
  bridge.forget();
  bridge.fail('/', 'silent', 1);
  const restored = new Connector(readSession()!);
  onTestFinished(() => restored.killSession());
  restored.$callRequest.subscribe(({ id }) => void restored.approveRequest(id, '0x01'));
  await expect.poll(() => bridge.asked('/')).toHaveLength(1);

  goOn(restored);
  expect(await dapp.sendCustomRequest({ method: 'personal_sign', params: [] })).toBe('0x01');
});

describe('somebody who has photographed the code', () => {
  /** Sends like an app, but to any topic. */
  function intrude({ bridge, key }: Connector['session']) {
    const heard: string[] = [];
    const socket = new BridgeSocket(socketAddress(bridge)!, ['intruder'], ({ payload }) => heard.push(payload));
    onTestFinished(() => socket.close());
    const send = async (topic: string, message: object, withKey = key): Promise<void> =>
      socket.publish(topic, JSON.stringify(await encrypt({ id: 7, params: [], ...message }, withKey)));
    return { send, heard };
  }
  const takeOver = { method: 'wc_sessionRequest', params: [{ peerId: 'intruder', peerMeta: null, chainId: 1 }] };

  it('does not get the approval', async () => {
    const dapp = await openDapp();
    const connector = connect(dapp.uri);
    await firstValueFrom(connector.$sessionRequest);
    const { send, heard } = intrude(connector.session);
    await send(connector.session.handshakeTopic, takeOver);
    await send('intruder', {}); // the bridge has passed on the message before, too
    await expect.poll(() => heard.length).toBe(1);

    await connector.approveSession({ chainId: 1, accounts: [account] });
    await expect.poll(() => dapp.connected).toBe(true);
    expect(heard).toHaveLength(1);
  });

  it('neither asks nor ends anything in an approved session', async () => {
    const { connector } = await openSession();
    const { clientId, handshakeTopic, peerId } = connector.session;
    const received: CallRequest[] = [];
    connector.$callRequest.subscribe((request) => received.push(request));

    const { send } = intrude(connector.session);
    await send(handshakeTopic, takeOver);
    await send(handshakeTopic, { method: 'personal_sign' });
    await send(handshakeTopic, { method: 'wc_sessionUpdate', params: [{ approved: false }] });
    await send(clientId, { method: 'personal_sign' }, '00'.repeat(32));
    await send(clientId, { method: 'wc_sessionUpdate', params: [{ approved: true, chainId: 99, accounts: [] }] });
    await send(clientId, { method: 'eth_sign', id: {} });
    await send(clientId, { method: 'eth_sign', params: 'none' }); // well-formed enough for an answer

    await expect.poll(() => received).toEqual([{ id: 7, method: 'eth_sign', params: [] }]);
    expect(connector.session).toMatchObject({ connected: true, chainId: 137, peerId });
  });
});

it.each([
  ['https://bridge.example', 'wss://bridge.example/?protocol=wc&version=1&env=browser'],
  ['wss://bridge.example/v1?a=b', 'wss://bridge.example/v1?a=b&protocol=wc&version=1&env=browser'],
  ['http://bridge.example', undefined],
  ['ws://localhost', undefined],
  ['ftp://bridge.example', undefined],
  ['bridge.example', undefined],
  ['', undefined],
])('connects by %j to %j', (bridge, address) => {
  expect(socketAddress(bridge)).toBe(address);
});
