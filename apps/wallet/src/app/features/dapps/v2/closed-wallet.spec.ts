import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { IDBFactory } from 'fake-indexeddb';
import 'fake-indexeddb/auto';
import type { UseStore } from 'idb-keyval';
import { firstValueFrom } from 'rxjs';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { openSigner, propose } from '../../../../../test/sign-clients';
import { limitRights } from './app-rights';
import type { WalletConnectClients } from './clients';
import { endOfSession, resumeEndings } from './end-session';
import { acknowledgeOnceStored } from './received-messages';
import { SessionStore } from './session-store';

const auth = { requests: { keys: [] }, engine: {} } as unknown as WalletConnectClients['auth'];

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.stop());
afterEach(() => {
  vi.unstubAllGlobals();
});

/**
 * Starts the wallet with what it has stored before. After so many writes, it is closed at the next one: from then on it
 * stores and sends nothing.
 */
async function openWallet(writes = Infinity) {
  let close!: () => void;
  const closed = new Promise<boolean>((resolve) => (close = () => resolve(true)));
  const storage = new SessionStore();
  const store = storage as unknown as { use: UseStore };
  const use = store.use.bind(store);
  store.use = async (mode, transact) => {
    if (mode === 'readonly' || writes-- > 0) return use(mode, transact);
    close();
    return undefined as never;
  };
  const sign = await openSigner(sandbox, storage);
  const { heartbeat, relayer } = sign.core;
  acknowledgeOnceStored(sign.core);
  limitRights({ sign, auth });
  resumeEndings(sign);
  void closed.then(() => {
    writes = 0;
    heartbeat.stop();
    const never = () => new Promise(() => undefined);
    Object.assign(relayer, { request: never, transportOpen: never });
    Object.assign(relayer.provider.connection, { send: never });
    void relayer.transportClose();
  });
  return { sign, close, closed, closeAfter: (more: number) => void (writes = more) };
}

/** Connects an app to a new wallet. */
async function connectApp() {
  vi.stubGlobal('indexedDB', new IDBFactory());
  const wallet = await openWallet();
  const { app, approve, ask, session } = await propose(sandbox, wallet.sign);
  await approve();
  return { app, ask, wallet, topic: (await session).topic };
}

it('answers an app at the next start, whichever write the wallet was closed at', async () => {
  for (let writes = 0, isClosed = true; isClosed; writes++) {
    const { ask, wallet: first } = await connectApp();
    first.close();
    const wallet = await openWallet(writes);
    const answer = ask();
    isClosed = await Promise.race([wallet.closed, answer.then(() => false)]);
    wallet.close();

    const next = await openWallet();
    expect(await answer).toBe('signed');
    next.close();
  }
});

it('drops an app that has left at the next start, whichever write the wallet was closed at', async () => {
  for (let writes = 0, isClosed = true; isClosed; writes++) {
    const { app, topic, wallet } = await connectApp();
    const end = firstValueFrom(endOfSession(wallet.sign, topic));
    wallet.closeAfter(writes);
    void app.disconnect({ topic, reason: { code: 6000, message: 'User disconnected.' } }).catch(() => undefined);
    isClosed = await Promise.race([wallet.closed, end.then(() => false)]);
    wallet.close();

    const next = await openWallet();
    await vi.waitUntil(() => !next.sign.session.length, 20_000);
    next.close();
  }
});
