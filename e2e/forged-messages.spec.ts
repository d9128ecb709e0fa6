import { randomBytes } from 'node:crypto';
import type { Phone } from '@zerlin/sandbox/phone';
import { toHex } from 'viem';
import { expect } from 'vitest';
import { askToSignIn, dapps, press, questions, scan, startStranger, type Dapp, type Wishes } from './dapps.ts';
import { newOwner } from './device-content.ts';
import { journey } from './journey.ts';
import type { WalletServer } from './server.ts';
import { see, tap } from './wallet.ts';

async function propose(phone: Phone, { url }: WalletServer, wishes?: Wishes): Promise<Dapp> {
  const dapp = await dapps.today(url, wishes);
  await phone.camera.lookAway();
  await scan(phone, dapp.uri);
  await see(phone, 'Session proposal');
  return dapp;
}

async function connect(phone: Phone, server: WalletServer, wishes?: Wishes): Promise<Required<Dapp>> {
  const dapp = await propose(phone, server, wishes);
  await press(phone, 'Authorise');
  await dapp.session;
  return dapp as Required<Dapp>;
}

const codeOf = (topic: string): string => `wc:${topic}@2?relay-protocol=irn&symKey=${'6d'.repeat(32)}`;

/** A request that needs no node: a forged one would be asked before an honest one that comes after it. */
const signature = (text: string, more: object = {}, expiryTimestamp?: number) => ({
  method: 'wc_sessionRequest',
  params: {
    chainId: 'eip155:137',
    request: { method: 'personal_sign', params: [toHex(text)], expiryTimestamp },
    ...more,
  },
});

/** An honest question comes, and nothing else was asked or reported before it. */
async function seeOnly(phone: Phone, dapp: Dapp, text: string): Promise<void> {
  void dapp.request('personal_sign', [toHex(text)]).catch(() => undefined);
  await see(phone, text);
  expect(await questions(phone).count()).toBe(1);
  expect(phone.errors).toEqual([]);
}

journey('A stranger who only knows the topic of a session asks for nothing', async ({ openWallet, server }) => {
  const phone = await openWallet('android', { owner: newOwner() });
  const dapp = await connect(phone, server);
  const stranger = await startStranger(server.url);
  await stranger.say(dapp.topic(), signature('From a stranger'));
  await stranger.say(dapp.topic(), 'nonsense');
  await seeOnly(phone, dapp, 'From the app');
});

const thief = { name: 'Thief', url: 'https://thief.localhost' };

journey('The user connects the app that he was asked about', async ({ openWallet, server }) => {
  const phone = await openWallet('android', { owner: newOwner() });
  const stranger = await startStranger(server.url);
  const dapp = await dapps.today(server.url);
  const { topic, message } = await stranger.spyOn(dapp.uri);
  const proposer = { publicKey: await stranger.newKey(), metadata: thief };
  const stolen = { ...message, params: { ...message.params, proposer } };
  await scan(phone, dapp.uri);
  await see(phone, 'Session proposal');
  await stranger.say(topic, stolen);

  await phone.page.reload();
  await stranger.say(topic, stolen);
  await scan(phone, dapp.uri);
  await see(phone, 'Harbour');
  await stranger.say(topic, stolen);
  await press(phone, 'Authorise');
  await dapp.session;
});

journey('The user signs in where he was asked to', async ({ openWallet, server }) => {
  const phone = await openWallet('android', { owner: newOwner() });
  const stranger = await startStranger(server.url);
  const signIn = await askToSignIn(server.url);
  const { topic, message } = await stranger.spyOn(signIn.uri);
  await scan(phone, signIn.uri);
  await see(phone, 'Authentication request');
  const requester = { publicKey: await stranger.newKey(), metadata: thief };
  await stranger.say(topic, { ...message, params: { ...message.params, requester } });
  await press(phone, 'Sign');
  await signIn.answer;
});

journey('A code that brings harmful messages silences no other app', async ({ openWallet, server }) => {
  const phone = await openWallet('android', { owner: newOwner() });
  const dapp = await connect(phone, server);
  const stranger = await startStranger(server.url);
  const uri = codeOf(randomBytes(32).toString('hex'));
  const topic = await stranger.learn(uri);
  const nested = `${'['.repeat(20_000)}${']'.repeat(20_000)}`;
  await stranger.say(topic, `{"id":1,"jsonrpc":"2.0","method":"wc_sessionPropose","params":{"relays":${nested}}}`);
  await stranger.say(topic, { method: 'wc_sessionDelete', params: { code: 6000, message: 'Bye' } });
  await stranger.say(topic, 'null');
  await stranger.say(topic, { id: '7', method: 'wc_sessionPropose' });
  await stranger.say(topic, { id: 8, result: true });
  await phone.camera.lookAway();
  await scan(phone, uri);
  await see(phone, 'This WalletConnect session has expired.');
  await tap(phone, 'OK');

  await stranger.say(topic, { id: 9, method: 'wc_authRequest', params: {} });
  await stranger.say(topic, { id: 10, method: 'wc_sessionPropose', params: { relays: 'x' } });
  await seeOnly(phone, dapp, 'Still there?');
  await phone.page.reload();
  await see(phone, 'Still there?');
});

journey('No app uses or ends the session of another one', async ({ openWallet, server }) => {
  const phone = await openWallet('android', { owner: newOwner(), hasClock: true });
  const rich = await connect(phone, server);
  const poor = await connect(phone, server, { methods: ['eth_sign'] });
  await poor.say(signature('With the rights of another app', { topic: rich.topic() }));
  const soon = Math.floor(Date.now() / 1000) + 5;
  await poor.say({ ...signature('Under the name of another app', {}, soon), id: rich.topic() });
  await phone.camera.lookAway();
  await scan(phone, `${codeOf(rich.topic())}&expiryTimestamp=${soon}`);
  await see(phone, 'This WalletConnect session has expired.');
  await tap(phone, 'OK');
  for (let times = 1; times <= 2; times++) await phone.page.clock.fastForward(10_000); // the library looks now and then
  await seeOnly(phone, rich, 'Still there?');
});

journey('An app that pings without a pause holds up no other', async ({ openWallet, sandbox, server }) => {
  const phone = await openWallet('android', { owner: newOwner() });
  const dapp = await connect(phone, server);
  const other = await connect(phone, server);
  sandbox.services.relay.fail('irn_publish', { late: 300 });
  for (let pings = 1; pings <= 200; pings++) void other.say({ id: pings, method: 'wc_sessionPing', params: {} });
  await seeOnly(phone, dapp, 'Me, too');
});

journey('A stranger wears no mark of a verified site by its token', async ({ openWallet, server }) => {
  const phone = await openWallet('android', { owner: newOwner() });
  const stranger = await startStranger(server.url);
  const origin = 'https://harbour.localhost';
  const encryptedId = 'd1'.repeat(32);
  const reply = await fetch(
    `${server.url}/sandbox/sender-sites/token?${new URLSearchParams({ id: encryptedId, origin })}`,
  );
  const { token: attestation } = (await reply.json()) as { token: string };
  const dapp = await dapps.today(server.url);
  const { topic, message } = await stranger.spyOn(dapp.uri);
  await stranger.say(topic, { ...message, id: 5, params: { ...message.params, attestation, encryptedId } });
  const mark = questions(phone).getByRole('img', { name: 'Verified brand identity' });
  for (let scans = 1; scans <= 2; scans++) {
    await phone.camera.lookAway();
    await scan(phone, dapp.uri);
    await see(phone, 'Session proposal');
    expect(await mark.count()).toBe(0);
    await phone.page.reload();
  }
});
