/*
 * Lets small wallets, built here on the WalletConnect libraries, talk to dApps of several library
 * versions through the sandbox's relay and bridge. A wallet scans the dApp's address, accepts or
 * rejects the session, and passes later requests to answer, which signs or refuses. The tests
 * share one sandbox, calmed before each of them. They also share the flag refuses, which is read
 * when a request arrives, so a test can change the user's mind while a session is open.
 */
import { AuthClient } from '@walletconnect/auth-client';
import Version1 from '@walletconnect/client';
import { SignClient } from '@walletconnect/sign-client';
import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { recoverMessageAddress, toHex, type Hex } from 'viem';
import { mnemonicToAccount } from 'viem/accounts';
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { askToSignIn, clientOptions, closeAtTheEnd, dapps, type Dapp } from './dapps.ts';
import { otherPhrase } from './wallet.ts';

const account = mnemonicToAccount(otherPhrase);
const metadata = { name: 'A wallet', description: '', url: 'https://wallet.localhost', icons: [] };
const refusal = { code: 5000, message: 'The user says no' };
const text = 'Harbour wants to know who you are';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.stop());

let refuses: boolean;
beforeEach(async () => {
  refuses = false;
  vi.spyOn(console, 'warn').mockReturnValue(); // the wallet's library complains of older dApps
  await sandbox.calm();
});

/**
 * The message arrives as hex. Passing it as raw signs the bytes it stands for and not the
 * characters 0x…, so the signer can be recovered from the plain text. A refusal is returned, not
 * thrown, so that either outcome can be spread into a JSON-RPC response.
 */
const answer = async (request: { params: unknown }) => {
  const [raw] = request.params as [Hex];
  return refuses ? { error: refusal } : { result: await account.signMessage({ message: { raw } }) };
};

interface Wallet {
  scan(uri: string): void;
  /** Ends the app. Returns what it has stored, to start it again. */
  end(): Promise<unknown>;
}

async function openWallet(stored?: unknown): Promise<Wallet> {
  const storage = stored as InstanceType<typeof SignClient>['core']['storage'] | undefined;
  const client = await SignClient.init({ ...clientOptions(sandbox.url), ...(storage && { storage }), metadata });
  const close = closeAtTheEnd(client);
  client.on('session_proposal', async ({ id, params: { requiredNamespaces, optionalNamespaces } }) => {
    if (refuses) return client.reject({ id, reason: refusal });
    // A dApp may list its chains as required or as optional, and the required ones win. Each chain
    // becomes an account by appending the address: eip155:137 turns into eip155:137:0x….
    const { chains = [], ...rest } = (requiredNamespaces['eip155'] ?? optionalNamespaces['eip155'])!;
    const accounts = chains.map((chain) => `${chain}:${account.address}`);
    await client.approve({ id, namespaces: { eip155: { ...rest, chains, accounts } } });
  });
  client.on('session_request', async ({ id, topic, params: { request } }) =>
    client.respond({ topic, response: { id, jsonrpc: '2.0', ...(await answer(request)) } }),
  );
  return {
    scan: (uri) => void client.pair({ uri }),
    async end() {
      await close();
      return client.core.storage;
    },
  };
}

async function openWalletOfVersion1(stored?: unknown): Promise<Wallet> {
  let connector: Version1;
  // The connector exists only after a scan or with a stored session, so end may be called only
  // after one of them.
  const connect = (options: object): void => {
    connector = new Version1({ ...options, clientMeta: metadata });
    connector.on('session_request', () => {
      if (refuses) connector.rejectSession(refusal);
      else connector.approveSession({ accounts: [account.address], chainId: 137 });
    });
    connector.on('call_request', async (_, request) => {
      const response = { id: request.id, ...(await answer(request)) };
      if (refuses) connector.rejectRequest(response);
      else connector.approveRequest(response);
    });
  };
  if (stored) connect({ session: stored });
  return {
    scan: (uri) => connect({ uri }),
    async end() {
      const { bridge } = sandbox.services;
      // The count is taken before closing, because the bridge notices the closed connection some
      // time later. Waiting for it ensures that the wallet is really away when the dApp sends its
      // next request.
      const others = bridge.connected - 1;
      connector.transportClose();
      await expect.poll(() => bridge.connected).toBe(others);
      return connector.session;
    },
  };
}

describe.each([
  ['today', openWallet],
  ['older', openWallet],
  ['version1', openWalletOfVersion1],
] as const)('A dApp: %s', (library, open) => {
  // Recovering the address from the signature proves both who signed and that exactly this text
  // was signed.
  const signerFor = async (dapp: Dapp) => {
    const signature = (await dapp.request('personal_sign', [toHex(text), account.address])) as Hex;
    return recoverMessageAddress({ message: text, signature });
  };

  it('gets signatures and refusals, also from a wallet that was away', async () => {
    const wallet = await open();
    const dapp = await dapps[library](sandbox.url);
    wallet.scan(dapp.uri);
    expect(await dapp.session).toEqual({ accounts: [account.address], chains: [137] });
    expect(await signerFor(dapp)).toBe(account.address);

    refuses = true;
    await expect(signerFor(dapp)).rejects.toMatchObject({ message: refusal.message });

    refuses = false;
    const stored = await wallet.end();
    // The request goes out while no wallet is connected and is not awaited yet. Its answer can
    // come only from the wallet opened on the next line, so waiting here would never end.
    const signer = signerFor(dapp);
    await open(stored);
    expect(await signer).toBe(account.address);

    const heard = JSON.stringify([sandbox.services.relay.asked(), sandbox.services.bridge.asked()]);
    // Without this check an empty record would pass the search for secrets below.
    expect(heard).toContain('"topic"');
    // The hex text is searched without its 0x, so it is also found inside a longer hex string.
    for (const secret of [text, toHex(text).slice(2), 'Harbour', account.address]) expect(heard).not.toContain(secret);
  });

  it('learns that it gets no session', async () => {
    refuses = true;
    const wallet = await open();
    const dapp = await dapps[library](sandbox.url);

    wallet.scan(dapp.uri);

    await expect(dapp.session).rejects.toMatchObject({ message: refusal.message });
  });
});

describe('A dApp that asks to sign in', () => {
  it.each([text, undefined])('gets a signature or a refusal. Its statement: %s', async (statement) => {
    const client = await AuthClient.init({ ...clientOptions(sandbox.url), metadata });
    closeAtTheEnd(client);
    client.on('auth_request', async ({ id, params: { cacaoPayload } }) => {
      // The issuer is part of the signed message, so the response must name the same one.
      const issuer = `did:pkh:eip155:1:${account.address}`;
      const message = client.formatMessage(cacaoPayload, issuer);
      const signature = { t: 'eip191', s: await account.signMessage({ message }) } as const;
      await client.respond(refuses ? { id, error: refusal } : { id, signature }, issuer);
    });
    const scan = async () => {
      const { uri, answer } = await askToSignIn(sandbox.url, statement);
      await client.core.pairing.pair({ uri });
      return answer;
    };

    const { p: payload } = await scan();
    expect(payload).toMatchObject({ iss: expect.stringContaining(account.address), domain: 'harbour.localhost' });
    expect(payload.statement).toBe(statement);

    refuses = true;
    await expect(scan()).rejects.toMatchObject({ message: refusal.message });
  });
});
