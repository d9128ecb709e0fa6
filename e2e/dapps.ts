import { AuthClient, type AuthEngineTypes } from '@walletconnect/auth-client';
import Version1 from '@walletconnect/client';
import { Core } from '@walletconnect/core';
import { UniversalProvider } from '@walletconnect/universal-provider';
import type { Phone } from '@zerlin/sandbox/phone';
import type { Locator } from 'playwright-core';
import { SignClient as OlderSignClient } from 'sign-client-2.20';
import type { Address } from 'viem';
import { onTestFinished } from 'vitest';
import { openScanner, windTo } from './wallet.ts';

/** What a dApp asks for, and how it presents itself. */
export interface Wishes {
  /** The first one is the dApp's own. */
  chains?: number[];
  methods?: string[];
  events?: string[];
  name?: string;
  description?: string;
  url?: string;
  icons?: string[];
  /** The site on which its page really is, if WalletConnect can tell. */
  origin?: string;
}

/** A dApp whose code waits to be scanned. Like a real one, it rejects with the wallet's `{ code, message }`. */
export interface Dapp {
  uri: string;
  /** What the wallet has approved. */
  session: Promise<{ accounts: Address[]; chains: number[] }>;
  /** Asks the wallet, on the dApp's own chain unless another one is given. */
  request(method: string, params: unknown[], chain?: number): Promise<unknown>;
  /** Ends the session, as a user does in the dApp. */
  leave(): Promise<void>;
  /** The session's topic. */
  topic?(): string;
  /** Sends in the session what no library would write. */
  say?(message: Message): Promise<void>;
  /** Tells the wallet that it may use these methods from now on, which is not its right. */
  claim?(methods: string[]): Promise<void>;
  /** Proposes another session, as if it had another code. */
  proposeAgain?(): Promise<void>;
  /** Opens another session as if it were a wallet, without the user, and asks there for a signature. */
  intrude?(message: string): Promise<void>;
  /** Asks for a signature until this time, in ms, which can be sooner than the library allows. */
  askUntil?(expiry: number, message: string): Promise<void>;
  /** Sends much that asks for nothing, some of it unreadable. */
  litter?(): Promise<void>;
}

const usual = {
  chains: [137],
  methods: [
    'eth_sendTransaction',
    'eth_signTransaction',
    'eth_sign',
    'personal_sign',
    'eth_signTypedData',
    'eth_signTypedData_v4',
  ],
  events: ['chainChanged', 'accountsChanged'],
  name: 'Harbour',
  description: 'An exchange for things at sea',
  url: 'https://harbour.localhost',
  icons: [],
} satisfies Required<Omit<Wishes, 'origin'>>;

function read(wishes: Wishes) {
  const { chains, methods, events, origin: _, ...metadata } = { origin: '', ...usual, ...wishes };
  return { chain: chains[0], namespaces: { eip155: { chains: chains.map(caip), methods, events } }, metadata };
}

const caip = (chain: number | undefined): string => `eip155:${chain}`;

// Each client of this process has a core of its own.
process.env['DISABLE_GLOBAL_CORE'] = 'true';

/** `server` is the sandbox, or a server that passes on to it. */
export const clientOptions = (server: string) => ({
  projectId: 'da'.repeat(16),
  relayUrl: `${server.replace('http', 'ws')}/sandbox/relay`,
  telemetryEnabled: false,
  storageOptions: { database: ':memory:' },
  logger: 'silent',
});

interface Client {
  core: { relayer: { transportClose(): Promise<void> }; heartbeat: { stop(): void } };
  proposal?: { keys: number[] };
  events: { emit(event: string, details: object): unknown };
}

/** How long an app waits for the answer to a request, in seconds. */
const requestTimeout = 600;

/** A client whose connection is lost goes on trying to get it back. Returns the way to close it earlier. */
export function closeAtTheEnd({ core, events, proposal }: Client): () => Promise<void> {
  const close = async (): Promise<void> => {
    // Else the library fails five minutes later, where nobody can catch it, and so does the whole run.
    for (const id of proposal?.keys ?? []) events.emit('proposal_expire', { id });
    core.heartbeat.stop();
    await core.relayer.transportClose();
  };
  onTestFinished(close);
  return close;
}

function readSession({ namespaces }: { namespaces: Record<string, { accounts: string[] }> }) {
  const accounts = Object.values(namespaces).flatMap((each) => each.accounts.map((account) => account.split(':')));
  return {
    accounts: [...new Set(accounts.map(([, , address]) => address as Address))],
    chains: [...new Set(accounts.map(([, chain]) => Number(chain)))],
  };
}

/** For a promise that a test need not wait for. */
function unwatched<Result>(promise: Promise<Result>): Promise<Result> {
  promise.catch(() => undefined);
  return promise;
}

/** Uses today's library, which marks all that it asks for as optional. */
async function today(server: string, wishes: Wishes = {}): Promise<Dapp> {
  const { chain, namespaces, metadata } = read(wishes);
  const provider = await UniversalProvider.init({ ...clientOptions(server), metadata });
  closeAtTheEnd(provider.client);
  Object.assign(provider.client.engine, { onSessionProposeRequest: async () => undefined }); // it is no wallet
  const { origin } = wishes;
  if (origin) {
    provider.client.core.verify.register = async ({ id }) => {
      const reply = await fetch(`${server}/sandbox/sender-sites/token?${new URLSearchParams({ id, origin })}`);
      return ((await reply.json()) as { token: string }).token;
    };
  }
  const shown = new Promise<string>((resolve) => provider.on('display_uri', resolve));
  const connected = unwatched(provider.connect({ optionalNamespaces: namespaces }));
  return {
    uri: await Promise.race([shown, connected.then(() => '')]),
    session: unwatched(connected.then((session) => readSession(session!))),
    request: (method, params, on = chain) => provider.request({ method, params }, caip(on), requestTimeout),
    leave: () => provider.disconnect(),
    topic: () => provider.session!.topic,
    say: (message) => publish(provider.client.core, provider.session!.topic, message),
    async claim(methods) {
      const { topic, namespaces } = provider.session!;
      await provider.client.update({ topic, namespaces: { eip155: { ...namespaces['eip155']!, methods } } });
    },
    async askUntil(expiry, message) {
      const request = { method: 'personal_sign', params: [message], expiryTimestamp: Math.floor(expiry / 1000) };
      const params = { chainId: caip(chain), request };
      await publish(provider.client.core, provider.session!.topic, { method: 'wc_sessionRequest', params });
    },
    async litter() {
      const { topic } = provider.session!;
      const long = 'x'.repeat(300_000);
      await provider.client.emit({ topic, chainId: caip(chain), event: { name: 'chainChanged', data: long } });
      await provider.client.core.relayer.publish(topic, long, { ttl: 300, tag: 1108 });
      await provider.client.ping({ topic });
    },
    async proposeAgain() {
      const { core } = provider.client;
      const { pairingTopic: code } = provider.session!;
      const publicKey = await core.crypto.generateKeyPair();
      const params = {
        ...{ relays: [{ protocol: 'irn' }], requiredNamespaces: {}, optionalNamespaces: namespaces },
        ...{ proposer: { publicKey, metadata }, pairingTopic: publicKey },
      };
      await publish(core, code, { method: 'wc_sessionPropose', params });
    },
    async intrude(message) {
      const { core } = provider.client;
      const { topic, peer, namespaces } = provider.session!;
      const self = await core.crypto.generateKeyPair();
      const stolen = await core.crypto.generateSharedKey(self, peer.publicKey);
      let id = Date.now() * 1000;
      const send = async (on: string, content: object): Promise<void> => {
        await publish(core, on, { id: id++, ...content });
        await provider.client.ping({ topic }); // the wallet has read it
      };
      const relay = { protocol: 'irn' };
      const proposer = { publicKey: peer.publicKey, metadata };
      const proposal = { relays: [relay], requiredNamespaces: {}, optionalNamespaces: {}, proposer };
      await send(topic, { method: 'wc_sessionPropose', params: proposal });
      await send(topic, { id: id - 1, result: { relay, responderPublicKey: self } });
      const controller = { publicKey: self, metadata };
      const expiry = Math.floor(Date.now() / 1000) + 3600;
      await send(stolen, { method: 'wc_sessionSettle', params: { relay, controller, expiry, namespaces } });
      const request = { method: 'personal_sign', params: [message], expiryTimestamp: expiry };
      await send(stolen, { method: 'wc_sessionRequest', params: { chainId: caip(chain), request } });
    },
  };
}

/** Uses the library of a year before, which gets no session unless all that it requires is granted. */
async function older(server: string, wishes: Wishes = {}): Promise<Dapp> {
  const methods = usual.methods.filter((method) => !method.endsWith('_v4')); // the wallet refuses who requires that
  const { chain, namespaces, metadata } = read({ methods, ...wishes });
  const client = await OlderSignClient.init({ ...clientOptions(server), metadata });
  closeAtTheEnd(client);
  const { uri, approval } = await client.connect({ requiredNamespaces: namespaces });
  const approved = unwatched(approval());
  return {
    uri: uri!,
    session: unwatched(approved.then(readSession)),
    async request(method, params, on = chain) {
      const { topic } = await approved;
      return client.request({ topic, chainId: caip(on), request: { method, params } });
    },
    async leave() {
      const { topic } = await approved;
      await client.disconnect({ topic, reason: { code: 6000, message: 'User disconnected.' } });
    },
  };
}

/** Speaks version 1 of the protocol, over a bridge. It names one chain; with an empty list, none. */
async function version1(server: string, wishes: Wishes = {}): Promise<Dapp> {
  const { chain, metadata } = read(wishes);
  const connector = new Version1({ bridge: `${server}/sandbox/bridge`, clientMeta: metadata });
  onTestFinished(() => connector.transportClose());
  const session = new Promise<Awaited<Dapp['session']>>((resolve, reject) => {
    connector.on('connect', (_, { params: [{ accounts, chainId }] }) => resolve({ accounts, chains: [chainId] }));
    connector.on('disconnect', (_, { params: [reason] }) => reject(reason));
  });
  await connector.createSession({ chainId: chain });
  return {
    uri: connector.uri,
    session: unwatched(session),
    request: (method, params) => unwatched(connector.sendCustomRequest({ method, params })),
    leave: () => connector.killSession(),
  };
}

/**
 * The dApps that open a session, by their library.
 *
 *     const dapp = await dapps.today(server.url, { chains: [1, 137] });
 *     await scan(phone, dapp.uri);
 *     await tap(phone, 'Authorise');
 *     await dapp.session;
 *     await dapp.request('personal_sign', ['0x61', address]);
 */
export const dapps = { today, older, version1 };

/** Asks the user to sign in, by the library for that alone. The answer is the signed message, checked by the library. */
export async function askToSignIn(
  server: string,
  statement?: string,
): Promise<{ uri: string; answer: Promise<AuthEngineTypes.Cacao> }> {
  const { metadata } = read({});
  const client = await AuthClient.init({ ...clientOptions(server), metadata });
  closeAtTheEnd(client);
  const answer = new Promise<AuthEngineTypes.Cacao>((resolve, reject) => {
    client.once('auth_response', ({ params }) => {
      if ('result' in params) resolve(params.result);
      else reject('error' in params ? params.error : params);
    });
  });
  const { uri } = await client.request({
    ...{ aud: `${metadata.url}/login`, domain: new URL(metadata.url).host, statement },
    ...{ chainId: 'eip155:1', type: 'eip4361', nonce: String(Date.now()) },
  });
  return { uri: uri!, answer: unwatched(answer) };
}

/** A message of WalletConnect 2, written by hand. */
export interface Message {
  id?: unknown;
  method?: string;
  params?: object;
  result?: unknown;
}

/** Without the topic's key, the message is not encrypted. `attestation` is a token of the site from which it comes. */
async function publish(
  { crypto, relayer }: Pick<InstanceType<typeof Core>, 'crypto' | 'relayer'>,
  topic: string,
  message: Message | string,
  attestation?: string,
): Promise<void> {
  const content = typeof message === 'string' ? message : { id: Date.now() * 1000, jsonrpc: '2.0', ...message };
  const sealed = await crypto.encode(topic, content as never, { type: crypto.keychain.has(topic) ? 0 : 2 });
  await relayer.publish(topic, sealed, { ttl: 300, tag: 1108, attestation });
}

/** Somebody who writes messages by hand, on any topic that he knows. */
export async function startStranger(server: string) {
  const core = new Core(clientOptions(server));
  await core.start();
  closeAtTheEnd({ core, events: core.events });
  /** Takes the key of a code, and returns its topic. */
  const learn = (uri: string): Promise<string> => {
    const [, topic, key] = /^wc:([0-9a-f]+)@2.*symKey=([0-9a-f]+)/.exec(uri)!;
    return core.crypto.setSymKey(key!, topic);
  };
  return {
    newKey: () => core.crypto.generateKeyPair(),
    say: (...details: [topic: string, message: Message | string, attestation?: string]) => publish(core, ...details),
    learn,
    /** Reads what an app first sends to whoever scans its code. */
    async spyOn(uri: string): Promise<{ topic: string; message: Required<Message> }> {
      const topic = await learn(uri);
      const sealed = new Promise<string>((resolve) => {
        core.relayer.on('relayer_message', ({ message }: { message: string }) => resolve(message));
      });
      await core.relayer.subscribe(topic);
      return { topic, message: (await core.crypto.decode(topic, await sealed)) as unknown as Required<Message> };
    },
  };
}

/** Holds the code before the scanner's camera, where it stays until `phone.camera.lookAway()`. */
export async function scan(phone: Phone, uri: string): Promise<void> {
  await openScanner(phone);
  await phone.camera.hold(uri);
}

/** The questions and notices of apps, the topmost last. */
export const questions = ({ page }: Phone): Locator => page.locator('ion-modal.modal-wallet-connect-style');

/** Presses a button of the topmost question, and ends the short time in which a new question ignores taps. */
export async function press(phone: Phone, name: string): Promise<void> {
  const button = questions(phone).last().getByRole('button', { name, exact: true });
  await button.evaluate(() => {
    for (const animation of document.getAnimations()) {
      if ((animation as CSSAnimation).animationName === 'ignore-taps') animation.finish();
    }
  });
  await button.click();
}

/** Agrees while the server between the app and the wallet is down, and waits until the wallet says so. */
export async function agreeUnheard(phone: Phone, between: { goDown(): void }, name: string): Promise<void> {
  between.goDown();
  await press(phone, name);
  await windTo(phone, 'The website does not know yet that you have agreed', 2000);
}
