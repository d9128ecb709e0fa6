import { generatePrivateKey, privateKeyToAddress } from 'viem/accounts';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { createContainer, type Services } from '../container.ts';
import { RightService } from '../rights/right-service.ts';

const lounge = { roomId: '1', sectionId: 'lounge' };
const profile = { name: 'Anna' };
const proof = ['authorizations', 'nonce', 'signature'];
const walletKey = generatePrivateKey();
const wallet = privateKeyToAddress(walletKey);
const onlyFor = (...addresses: string[]) => [[{ name: 'is-exact-address', params: { addresses } }]];

interface Call {
  method: string;
  params: { authorizations: string[]; signature: string };
}

const httpFetch = vi.fn<Services['http']['httpFetch']>();
const sent = (): Call[] => httpFetch.mock.calls.map(([, config]) => config!.data as Call);

let { wallets, fetchRoom, bouncer, room, rooms }: Services = createContainer();

beforeEach(async () => {
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  httpFetch.mockReset().mockResolvedValue({ result: true });
  const services = createContainer();
  services.http.httpFetch = httpFetch;
  ({ wallets, fetchRoom, bouncer, room, rooms } = services);
  wallets.privateKey = generatePrivateKey();
  await wallets.addWalletFromPrivateKey(walletKey);
  fetchRoom.addToCache('1', { strategies: onlyFor(wallet), endpoint: '/room-1', notificationEndpoint: '' });
});

describe('A call', () => {
  it.each<[string, string[], () => Promise<unknown>]>([
    ['bouncer.users.getMyProfile', [], () => bouncer.getMyProfile()],
    ['bouncer.users.updateMyProfile', ['name'], () => bouncer.updateMyProfile({ ...profile })],
    ['boucer.rooms.getUserRooms', [], () => bouncer.getUserRooms().catch(() => undefined)],
    ['bouncer.rooms.join', ['roomId'], () => bouncer.joinRoom({ roomId: '1' })],
    ['room.message.read', ['sectionId', 'roomId'], () => room.getMessages(lounge)],
    [
      'room.message.write',
      ['content', 'sectionId', 'roomId'],
      () => room.sendMessage({ ...lounge, messageContent: { text: 'Zoë says “hi”' } }),
    ],
    ['room.section.getUsers', ['sectionId', 'roomId'], () => room.getSectionUsers(lounge)],
    [
      'room.section.updateProfile',
      ['sectionId', 'profile', 'roomId'],
      () => room.updateProfile({ ...lounge, profile, dry: undefined }),
    ],
    [
      'room.section.updateProfile',
      ['sectionId', 'profile', 'roomId', 'dry'],
      () => room.updateProfile({ ...lounge, profile, dry: false }),
    ],
  ])('%s holds %j in this order, signed for the wallet', async (method, members, call) => {
    await call();

    expect(sent()).toMatchObject([{ jsonrpc: '2.0', method }]);
    const [{ params }] = sent() as [Call];
    expect(Object.keys(params)).toEqual([...members, ...proof]);
    expect(await RightService.verifyPayloadSignatures(JSON.parse(JSON.stringify(params)))).toMatchObject({
      blockchainWallets: [wallet.toLowerCase()],
      proxyWalletAddress: wallets.address.toLowerCase(),
    });
  });

  it.each<[string, unknown, unknown]>([
    ['a value', { result: 7 }, 7],
    ['the text of a record', { result: '{"id":7}' }, { id: 7 }],
    ['another text', { result: 'done' }, 'done'],
    ['nothing', {}, undefined],
  ])('whose result is %s resolves with it', async (_, reply, result) => {
    httpFetch.mockResolvedValue(reply);
    expect(await room.getMessages(lounge)).toEqual(result);
  });

  it('fails with the server’s error as it is, and when the reply is no JSON-RPC at all', async () => {
    const error = { code: 4, message: 'You are banned' };
    httpFetch.mockResolvedValueOnce({ result: true, error });
    await expect(room.getMessages(lounge)).rejects.toBe(error);

    for (const reply of ['<html>Log in to this network</html>', { status: 'ok' }]) {
      httpFetch.mockResolvedValueOnce(reply);
      await expect(room.sendMessage({ ...lounge, messageContent: 'Hello' })).rejects.toThrow('no JSON-RPC reply');
    }
  });

  it.each<[string, () => Promise<unknown>]>([
    ['roomId is required', () => room.getMessages({ ...lounge, roomId: undefined! })],
    ['sectionId is required', () => room.getSectionUsers({ ...lounge, sectionId: undefined! })],
    ['messageContent is required', () => room.sendMessage({ ...lounge, messageContent: undefined })],
    ['profile is required', () => room.joinSection({ ...lounge, profile: undefined! })],
    ['params should be defined', () => bouncer.updateMyProfile(undefined!)],
    ['there is no notification endpoint', () => room.joinNotificationserver(lounge)],
  ])('is not sent if something is missing: %s', async (reason, call) => {
    await expect(call()).rejects.toBe(reason);
    expect(httpFetch).not.toHaveBeenCalled();
  });
});

it('A section is joined with a profile, and not joined when the profile is refused', async () => {
  await room.joinSection({ ...lounge, profile });
  expect(sent().map(({ method }) => method)).toEqual(['room.section.updateProfile', 'room.section.join']);

  httpFetch.mockClear().mockResolvedValue({ error: 'This name is taken' });
  await expect(room.joinSection({ ...lounge, profile })).rejects.toBe('This name is taken');
  expect(sent()).toHaveLength(1);
});

it('The rights are those of the first wallet that authorized the proxy, whatever address a caller gives', async () => {
  const other = generatePrivateKey();
  await wallets.addWalletFromPrivateKey(other);
  fetchRoom.addToCache('2', {
    strategies: onlyFor(privateKeyToAddress(other)),
    sections: [{ id: 'lounge' }],
    endpoint: '',
    notificationEndpoint: '',
  });

  const verdicts = await rooms.canJoin(['2', '1', '2']);
  expect(verdicts.map(({ isAuthorized }) => isAuthorized)).toEqual([false, true, false]);
  const question = { ...lounge, roomId: '2', address: privateKeyToAddress(other) };
  for (const right of ['canJoin', 'canReadSection', 'canWriteSection'] as const) {
    expect(await room[right](question), right).toMatchObject({ isAuthorized: false });
  }
  expect(await room.fullRoomStrategies(question)).toMatchObject({ room: { isAuthorized: false } });
});

describe('The directory', () => {
  it('is asked for the profile once, until that is updated', async () => {
    httpFetch.mockResolvedValue({ result: { payload: profile } });
    expect(await Promise.all([bouncer.getMyProfile(), bouncer.getMyProfile()])).toEqual([profile, profile]);
    expect(sent()).toHaveLength(1);

    await bouncer.updateMyProfile({ name: 'Ann' });
    httpFetch.mockResolvedValue({});
    expect(await bouncer.getMyProfile()).toEqual({});
    expect(sent()).toHaveLength(3);
  });

  it('lists rooms whose descriptions are then known without the chain', async () => {
    const roomDetails = { strategies: [[]], endpoint: '/room-3', notificationEndpoint: '' };
    httpFetch.mockResolvedValue([{ roomId: '3', roomDetails, likes: 7 }]);

    expect(await bouncer.getRecommendedRooms()).toMatchObject([{ likes: 7 }]);
    expect(await room.getNFTRoom('3')).toBe(roomDetails);
    expect(httpFetch).toHaveBeenCalledTimes(1);
  });

  it('is asked again for a profile that was read while it changed', async () => {
    const updating = bouncer.updateMyProfile({ name: 'Ann' });
    httpFetch.mockResolvedValue({ result: { payload: profile } });
    expect(await bouncer.getMyProfile()).toEqual(profile);
    await updating;

    httpFetch.mockResolvedValue({ result: { payload: { name: 'Ann' } } });
    expect(await bouncer.getMyProfile()).toEqual({ name: 'Ann' });
  });

  it('can list a room without its description, which does not replace the known one', async () => {
    httpFetch.mockResolvedValue({ result: [{ roomId: '1' }] });
    await bouncer.getUserRooms();
    expect(await room.getNFTRoom('1')).toMatchObject({ endpoint: '/room-1' });
  });

  it('keeps a failed answer about the user’s rooms until one is joined, even without success', async () => {
    httpFetch.mockRejectedValueOnce(new Error('offline'));
    for (let time = 0; time < 2; time++) await expect(bouncer.getUserRooms()).rejects.toThrow('offline');
    await expect(bouncer.joinRoom({ roomId: undefined! })).rejects.toBe('roomId is required');

    httpFetch.mockResolvedValue({ result: [] });
    expect(await bouncer.getUserRooms()).toEqual([]);
  });
});
