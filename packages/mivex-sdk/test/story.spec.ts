import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { generatePrivateKey, privateKeyToAddress } from 'viem/accounts';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { MIVEX } from '../src/index.ts';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.stop());

beforeEach(() => {
  vi.stubGlobal('fetch', sandbox.fetch);
  for (const method of ['info', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  return sandbox.calm();
});

/** Somebody who has let the rooms SDK act for their wallet. */
async function visitor() {
  const privateKey = generatePrivateKey();
  const { wallets, room, bouncer } = MIVEX.fromPrivateKey(generatePrivateKey());
  await wallets.addWalletFromPrivateKey(privateKey);
  const heard: unknown[] = [];
  room.newMessageListener((message) => heard.push(message));
  return { privateKey, address: privateKeyToAddress(privateKey), room, bouncer, heard };
}

it('A room is open to the owners of a brand’s certificates, for as long as they own one', async () => {
  const { roomDescriptions, roomServer } = sandbox.services;
  const [chain, brand] = await Promise.all([sandbox.chain('polygon'), sandbox.brand('polygon')]);
  const [anna, ben, buyer, stranger] = await Promise.all([visitor(), visitor(), visitor(), visitor()]);
  const watch = await brand.mint({ owner: anna.address });
  await brand.mint({ owner: ben.address });

  // The brand opens a room for the owners of its certificates.
  const certificates = { address: chain.addresses.smartAsset, chainId: '137' };
  const params = { tokens: [certificates], issuer: brand.account.address, minBalance: '1' };
  const roomId = await roomDescriptions.open('polygon', brand.account.address, {
    strategies: [[{ name: 'erc-721-balance-of-issued-by', params }]],
    sections: [{ id: 'lounge' }],
    ...(await roomServer.addresses()),
  });
  const lounge = { roomId, sectionId: 'lounge' };
  const benHears = (content: string) =>
    vi.waitFor(() => expect(ben.heard.at(-1)).toMatchObject({ content, from: anna.address }), 10_000);
  const benJoins = (times: number) => vi.waitFor(() => expect(roomServer.joins).toHaveLength(times), 10_000);

  // Anna and Ben are admitted. What Anna writes, Ben hears.
  for (const owner of [anna, ben]) {
    expect(await owner.room.canJoin({ roomId })).toMatchObject({ isAuthorized: true });
    await owner.bouncer.joinRoom({ roomId });
    await owner.room.joinSection({ ...lounge, profile: { name: 'A friend of watches' } });
  }
  await ben.room.joinNotificationserver(lounge);
  await benJoins(1);
  await anna.room.sendMessage({ ...lounge, messageContent: 'Hello Ben' });
  await benHears('Hello Ben');

  // His connection breaks. He joins again by himself, with a new signature.
  await roomServer.dropConnections();
  await benJoins(2);
  await anna.room.sendMessage({ ...lounge, messageContent: 'Are you still here?' });
  await benHears('Are you still here?');
  expect(ben.heard).toHaveLength(2);
  expect(new Set(roomServer.joins.map(({ signature }) => signature)).size).toBe(2);

  // A stranger owns no certificate.
  const reason = 'You have 0 CERT. You need 1 CERT';
  expect(await stranger.room.canJoin({ roomId })).toMatchObject({
    isAuthorized: false,
    strategies: [[{ message: reason }]],
  });
  await expect(stranger.bouncer.joinRoom({ roomId })).rejects.toMatchObject({ message: reason });
  await expect(stranger.room.getMessages(lounge)).rejects.toMatchObject({ message: reason });
  await stranger.room.joinNotificationserver(lounge);

  // Anna sells her watch. A verdict holds for a minute, then she is a stranger too, and the buyer is not.
  await chain.send(anna.privateKey, 'smartAsset', 'transferFrom', [anna.address, buyer.address, watch.id]);
  await anna.room.sendMessage({ ...lounge, messageContent: 'Goodbye' });
  await benHears('Goodbye');
  expect([roomServer.joins.length, stranger.heard]).toEqual([2, []]); // both are Ben's
  vi.setSystemTime(Date.now() + 60_000);
  await expect(anna.room.sendMessage({ ...lounge, messageContent: 'One more thing' })).rejects.toMatchObject({
    message: reason,
  });
  expect(await anna.room.canJoin({ roomId })).toMatchObject({ isAuthorized: false });
  expect(await buyer.room.canJoin({ roomId })).toMatchObject({ isAuthorized: true });
});

it('The directory knows its users’ profiles and rooms, and recommends others', async () => {
  const { roomDescriptions, rooms, 'rooms-metadata': metadata } = sandbox.services;
  const { bouncer, address } = await visitor();
  const open = () => roomDescriptions.open('polygon', address, { strategies: [[]] });
  const [joined, recommended] = [await open(), await open()];
  rooms.recommended = [recommended];
  metadata.verified = [joined];

  await bouncer.updateMyProfile({ name: 'Zoë' });
  expect(await bouncer.getMyProfile()).toEqual({ name: 'Zoë' });
  await bouncer.joinRoom({ roomId: joined });
  expect(await bouncer.getUserRooms()).toEqual([{ roomId: joined, roomDetails: { strategies: [[]] } }]);
  expect(await bouncer.getRecommendedRooms()).toMatchObject([{ roomId: recommended }]);
  expect(await bouncer.getFeaturedRooms()).toEqual([]);
  expect(await bouncer.getVerifiedRoomsId()).toEqual([joined]);
  expect(await bouncer.getSpecialRoomsId()).toEqual([]);
});

it('A server can act for a wallet where Node.js has a local storage without methods', async () => {
  vi.stubGlobal('localStorage', {});

  const { address, room } = await visitor();

  const rule = [[{ name: 'is-exact-address', params: { addresses: [address] } }]];
  const roomId = await sandbox.services.roomDescriptions.open('polygon', address, { strategies: rule });
  expect(await room.canJoin({ roomId })).toMatchObject({ isAuthorized: true });
});
