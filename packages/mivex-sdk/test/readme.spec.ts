import { deployment } from '@zerlin/deployment';
import { startSandbox } from '@zerlin/sandbox';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { generatePrivateKey } from 'viem/accounts';
import { expect, it, onTestFinished, vi } from 'vitest';
import { MIVEX } from '../src/index.ts';
import { JWTGeneric, signerDecoder } from '../src/wallet/token.ts';

const readme = readFileSync(join(import.meta.dirname, '../README.md'), 'utf8');

/** Runs the example under a heading, and returns the constants that it has made. */
async function run(heading: string, constants: string[]): Promise<Record<string, unknown>> {
  const [, example] = new RegExp(`## ${heading}\n.*?\`\`\`ts\n(.*?)\`\`\``, 's').exec(readme)!;
  const folder = join(import.meta.dirname, '../../../.cache');
  const file = join(folder, `readme-of-mivex-sdk-${heading.toLowerCase().replaceAll(' ', '-')}.ts`);
  mkdirSync(folder, { recursive: true });
  writeFileSync(file, `${example}\nexport { ${constants.join()} };`);
  return import(file) as Promise<Record<string, unknown>>;
}

it('lets a page’s user join a room, read and write', async () => {
  const sandbox = await startSandbox();
  const { signer, address } = signerDecoder(generatePrivateKey());
  const request = async ({ method, params }: { method: string; params: string[] }) =>
    method === 'personal_sign' ? signer(params[1]!) : [address];
  const nothing = () => undefined;
  const page = {
    document: {},
    ethereum: { request },
    localStorage: { getItem: nothing, setItem: nothing, removeItem: nothing },
    keyStore: { get: nothing, set: nothing, remove: nothing },
  };
  for (const [name, value] of Object.entries({ ...page, fetch: sandbox.fetch })) vi.stubGlobal(name, value);
  onTestFinished(() => {
    vi.unstubAllGlobals();
    return sandbox.stop();
  });
  const { roomDescriptions, roomServer } = sandbox.services;
  const room = { strategies: [[]], sections: [{ id: 'lounge' }], ...(await roomServer.addresses()) };
  while ((await roomDescriptions.open('polygon', address as `0x${string}`, room)) !== '7');

  vi.resetModules();
  const { room: rooms, lounge } = await run('In a web page', ['room', 'lounge']);

  expect(await (rooms as MIVEX['room']).getMessages(lounge as never)).toMatchObject([{ content: 'Hello Ben' }]);
});

it('lets a server know an owner again who writes his address in other capitals', async () => {
  const { utils } = await import('@zerlin/mivex-sdk');
  const { signer, decoder, address } = signerDecoder(generatePrivateKey());
  const rule = [[{ name: 'is-exact-address', params: { addresses: [address] } }]];
  const room = { strategies: rule, sections: [{ id: 'lounge' }], endpoint: '', notificationEndpoint: '' };
  utils.fetchRoomService.addToCache('7', room);
  const { wallets, payloadService } = MIVEX.fromPrivateKey(generatePrivateKey());
  const payload = wallets.getPayloadToSignToAddABlockchainWallet(address);
  const iss = `0x${address.slice(2).toUpperCase()}`;
  await wallets.addBlockchainWalletAuthorization(
    await new JWTGeneric(signer, decoder).setPayload({ ...payload, iss }).sign(),
  );
  vi.stubGlobal('request', { params: await payloadService.hydratePayloadParameters({}) });
  onTestFinished(() => void vi.unstubAllGlobals());

  expect(await run('On a server', ['address', 'mayRead'])).toMatchObject({ address, mayRead: true });
});

it('asks the real networks with the settings that the README names', async () => {
  const [, names = ''] = /const settings = \{ MAKER_DOMAIN: 'maker\.example', (.*) \};/.exec(readme)!;
  const given: Record<string, string> = {
    POLYGON_ROOM_CONTRACT: deployment.roomChains.contracts[137],
    ROOMS_NODES: 'https://nodes.example',
  };
  const settings = Object.fromEntries(names.split(', ').map((name) => [name, given[name]]));
  const sandbox = await startSandbox();
  const owner = `0x${'a'.repeat(40)}` as const;
  const coins = await (await sandbox.chain('polygon')).deployed('PlainErc20', 'Alphabet', 'ABC', 18);
  const params = { tokens: [{ address: coins.address, chainId: '137' }], minBalance: '1' };
  const strategies = [[{ name: 'erc-20-balance-of', params }], [{ name: 'room-owner', params: { chainId: '137' } }]];
  const roomId = await sandbox.services.roomDescriptions.open('polygon', owner, { strategies });
  vi.stubGlobal('PRODUCTION_SETTINGS', JSON.stringify({ MAKER_DOMAIN: 'maker.example', ...settings }));
  const asked = new Set<string>();
  vi.stubGlobal('fetch', (url: string, options?: RequestInit) => {
    const isNode = /^https:/.test(url);
    if (isNode) asked.add(url);
    return sandbox.fetch(isNode ? '/sandbox/node-polygon' : url, options);
  });
  onTestFinished(() => {
    vi.unstubAllGlobals();
    return sandbox.stop();
  });

  vi.resetModules();
  const { utils } = await import('../src/index.ts');

  expect(await utils.rightService.canJoinRoom({ roomId, address: owner })).toMatchObject({
    isAuthorized: true,
    strategies: [[{ message: 'You have 0 ABC. You need a very little bit of ABC' }], [{ isAuthorized: true }]],
  });
  expect([...asked]).toEqual(['https://nodes.example/polygon/mainnet', 'https://node-polygon.maker.example/']);
});
