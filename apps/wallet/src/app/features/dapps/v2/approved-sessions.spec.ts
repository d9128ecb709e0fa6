import { SignClient } from '@walletconnect/sign-client';
import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { Subject, firstValueFrom } from 'rxjs';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { keepSessions } from './approved-sessions';

type Client = Awaited<ReturnType<typeof SignClient.init>>;

const rights = { chains: ['eip155:137'], methods: ['personal_sign'], events: [] };
const namespaces = { eip155: { ...rights, accounts: [`eip155:137:0x${'f7'.repeat(20)}`] } };

/** In ms. Far more than it takes. */
const patience = 20_000;

const ignore = (): void => undefined;
/** In a page, the library logs everything unless it is given a logger. */
const silent = { trace: ignore, debug: ignore, info: ignore, warn: ignore, error: ignore, child: (): object => silent };

process.env['DISABLE_GLOBAL_CORE'] = 'true'; // each client gets a core of its own

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.stop());
beforeEach(async () => {
  await sandbox.calm();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true }); // those of the library's timeouts
});
afterEach(() => {
  vi.useRealTimers();
});

async function openClient(name: string): Promise<Client> {
  const client = await SignClient.init({
    projectId: 'da'.repeat(16),
    relayUrl: `${sandbox.url.replace('http', 'ws')}/sandbox/relay`,
    metadata: { name, description: '', url: location.origin, icons: [] },
    storageOptions: { database: ':memory:' },
    telemetryEnabled: false,
    logger: silent as never,
  });
  onTestFinished(async () => {
    client.core.heartbeat.stop();
    await client.core.relayer.transportClose();
  });
  return client;
}

async function openWallet(): Promise<Client> {
  const wallet = await openClient('Wallet');
  keepSessions(wallet);
  wallet.on('session_request', ({ id, topic }) =>
    wallet.respond({ topic, response: { id, jsonrpc: '2.0', result: 'signed' } }),
  );
  return wallet;
}

/** An app that waits for the approval of its session. */
async function propose(wallet: Client) {
  const app = await openClient('Harbour');
  const { uri, approval } = await app.connect({ optionalNamespaces: { eip155: rights } });
  const session = approval();
  const proposal = new Promise<number>((resolve) => wallet.once('session_proposal', ({ id }) => resolve(id)));
  await wallet.pair({ uri: uri! });
  const id = await proposal;
  return {
    app,
    session,
    approve: () => wallet.approve({ id, namespaces }),
    async ask() {
      const { topic } = await session;
      return app.request({ topic, chainId: 'eip155:137', request: { method: 'personal_sign', params: [] } });
    },
  };
}

/** Winds the clock until the work is done. */
async function hurry<Result>(work: Promise<Result>): Promise<Result> {
  let isOver = false;
  const end = () => void (isOver = true);
  work.then(end, end);
  while (!isOver) await vi.advanceTimersByTimeAsync(1000);
  return work;
}

it('hears an app that the approval reaches after more than a minute', async () => {
  const { relay } = sandbox.services;
  const { approve, ask } = await propose(await openWallet());
  const $arrival = new Subject<void>();
  relay.fail('wc_approveSession', { late: firstValueFrom($arrival) });

  const approval = approve();
  await vi.waitUntil(() => relay.asked('wc_approveSession').length, patience);
  await vi.advanceTimersByTimeAsync(61_000);
  $arrival.next();

  await approval;
  expect(await ask()).toBe('signed');
});

it('hears the other apps after an approval without a connection', async () => {
  const { relay } = sandbox.services;
  const wallet = await openWallet();
  const other = await propose(wallet);
  await other.approve();
  const { approve, ask } = await propose(wallet);
  relay.fail('/', 503);
  await wallet.core.relayer.transportClose();

  await expect(hurry(approve())).rejects.toThrow('connection');
  relay.heal();
  await vi.waitFor(approve, patience);

  expect(await Promise.all([ask(), other.ask()])).toEqual(['signed', 'signed']);
});

it('ends a session whose approval the relay never confirms, and tells the app', async () => {
  const wallet = await openWallet();
  const { app, approve, session } = await propose(wallet);
  const end = new Promise((resolve) => app.once('session_delete', resolve));
  sandbox.services.relay.fail('wc_approveSession', 'cut off'); // after it has passed the approval on

  const approval = approve();
  await session;
  await hurry(approval);

  await end;
  await vi.waitUntil(() => !wallet.session.length, patience);
});
