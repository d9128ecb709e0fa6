import { SignClient } from '@walletconnect/sign-client';
import type { ICore } from '@walletconnect/types';
import type { Sandbox } from '@zerlin/sandbox';
import { onTestFinished } from 'vitest';

export type Client = Awaited<ReturnType<typeof SignClient.init>>;

const rights = { chains: ['eip155:137'], methods: ['personal_sign'], events: [] };
const namespaces = { eip155: { ...rights, accounts: [`eip155:137:0x${'f7'.repeat(20)}`] } };

const ignore = (): void => undefined;
/** In a page, the library logs everything unless it is given a logger. */
const silent = { trace: ignore, debug: ignore, info: ignore, warn: ignore, error: ignore, child: (): object => silent };

process.env['DISABLE_GLOBAL_CORE'] = 'true'; // each client gets a core of its own

async function openClient({ url }: Sandbox, name: string, storage?: ICore['storage']): Promise<Client> {
  const client = await SignClient.init({
    projectId: 'da'.repeat(16),
    relayUrl: `${url.replace('http', 'ws')}/sandbox/relay`,
    metadata: { name, description: '', url: location.origin, icons: [] },
    storage,
    storageOptions: { database: ':memory:' },
    telemetryEnabled: false,
    logger: silent as never,
    signConfig: { disableRequestQueue: true },
  });
  onTestFinished(async () => {
    client.core.heartbeat.stop();
    await client.core.relayer.transportClose();
  });
  return client;
}

/** WalletConnect's client as a wallet that signs whatever it is asked to. Without a storage, it forgets all in the end. */
export async function openSigner(sandbox: Sandbox, storage?: ICore['storage']): Promise<Client> {
  const wallet = await openClient(sandbox, 'Wallet', storage);
  wallet.on('session_request', ({ id, topic }) =>
    wallet.respond({ topic, response: { id, jsonrpc: '2.0', result: 'signed' } }),
  );
  return wallet;
}

/** An app that waits for the approval of its session. */
export async function propose(sandbox: Sandbox, wallet: Client) {
  const app = await openClient(sandbox, 'Harbour');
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
