/*
 * Checks who may enter a room and use its sections, and for which wallets a proxy key may speak.
 * The first group puts descriptions straight into the cache of one `FetchRoomService` and asks a
 * `RightService` built on it; a test that adds a room uses an id of its own, so it leaves the
 * others' rooms alone. The second group needs no room: it signs authorizations with fixed keys,
 * wraps them in a signed call and gives both to the static methods.
 */
import { privateKeyToAddress } from 'viem/accounts';
import { toHex } from 'viem';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { Strategies, Strategy } from '../models/index.ts';
import { ContractService } from '../network/contract-service.ts';
import { EnvironmentService } from '../network/environment-service.ts';
import { FetchRoomService } from '../network/fetch-room-service.ts';
import { HttpService } from '../network/http-service.ts';
import { JWTGeneric, signerDecoder } from '../wallet/token.ts';
import { RightService } from './right-service.ts';

// A spy is itself a function, and Vitest would run a function returned from `beforeEach` as
// clean-up, so `void` drops it.
beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

/**
 * One group with a single check, which each of the given addresses meets.
 */
const only = (...addresses: string[]): Strategies => [[{ name: 'is-exact-address', params: { addresses } }]];

describe('In a room for two, whose owner alone writes the news', () => {
  const [owner, guest, stranger] = ['0xaa', '0xbb', '0xcc'];
  const rooms = new FetchRoomService(new HttpService(), new ContractService(new EnvironmentService()));
  const rights = new RightService(rooms);
  const room = { endpoint: '', notificationEndpoint: '' };
  // Each section leaves out something else: `lounge` both rules, `news` the one for reading,
  // `office` the one for writing. The room's verdict takes the place of what is left out.
  rooms.addToCache('1', {
    ...room,
    strategies: only(owner, guest),
    sections: [
      { id: 'lounge' },
      { id: 'news', writeStrategies: only(owner) },
      { id: 'office', readStrategies: only(owner) },
    ],
  });

  // The pairs are reading and writing. In `office` a guest gets `[false, true]`: the rule for
  // reading names the owner alone, and for writing the room's verdict counts, which admits the
  // guest.
  it.each([
    { who: 'the owner', address: owner, enters: true, lounge: [true, true], news: [true, true], office: [true, true] },
    { who: 'a guest', address: guest, enters: true, lounge: [true, true], news: [true, false], office: [false, true] },
    {
      who: 'a stranger',
      address: stranger,
      enters: false,
      lounge: [false, false],
      news: [false, false],
      office: [false, false],
    },
    {
      who: 'nobody',
      address: undefined,
      enters: false,
      lounge: [false, false],
      news: [false, false],
      office: [false, false],
    },
  ])('$who reads and writes what the rules say', async ({ address, enters, lounge, news, office }) => {
    const { roomId, room, sections } = await rights.fullRoomStrategies({ roomId: '1', address });

    expect([roomId, room.isAuthorized]).toEqual(['1', enters]);
    // Brings the answer into the shape of the table, so that one comparison also notices a section
    // too many or too few.
    const answers = Object.entries(sections).map(([id, { read, write }]) => [
      id,
      [read.isAuthorized, write.isAuthorized],
    ]);
    expect(Object.fromEntries(answers)).toEqual({ lounge, news, office });
    for (const { isAuthorized, read } of Object.values(sections)) expect(isAuthorized).toBe(read.isAuthorized);
  });

  it('a section without rules of its own has the room’s verdict, and the first section of an id counts', async () => {
    const sections = [{ id: 'lounge' }, { id: 'office', readStrategies: only(owner) }, { id: 'office' }];
    rooms.addToCache('5', { ...room, strategies: only(owner, guest), sections });

    const answer = await rights.fullRoomStrategies({ roomId: '5', address: guest });

    // `toBe` asks for the very same object, not for an equal one.
    expect(answer.sections['lounge']!.read).toBe(answer.room);
    // If the second `office` counted, the guest could read it by the room's verdict, and
    // `isAuthorized` would be true.
    expect(answer.sections['office']).toMatchObject({ isAuthorized: false, write: { isAuthorized: true } });
  });

  it('a section id that the room does not have admits nobody', async () => {
    const question = { roomId: '1', sectionId: 'cellar', address: owner };
    // The promise rejects with the bare string, not with an `Error`, so callers can't rely on a
    // `message` member.
    await expect(rights.canJoinSection(question)).rejects.toBe('cellar does not exist on this nft room');
    for (const sectionId of [undefined, null, '', 0, false]) {
      const odd = { ...question, sectionId: sectionId as string };
      await expect(rights.canReadSection(odd), String(sectionId)).rejects.toBe('sectionId must be defined');
      await expect(rights.canWriteSection(odd), String(sectionId)).rejects.toBe('sectionId must be defined');
    }
    // The question lacks both ids, so the message also shows that the room id is checked before
    // the section id.
    for (const right of ['canJoinRoom', 'canReadSection', 'canWriteSection', 'canJoinSection'] as const) {
      await expect(rights[right]({} as typeof question), right).rejects.toBe('roomId must be defined');
    }
  });

  it('addresses in a description don’t count as the caller’s, and an invalid description admits nobody', async () => {
    // The addresses stand beside `params`, and the question names no wallet. If they were taken
    // for the caller's, the owner's address would open the room to everyone.
    const strategies = [[{ ...only(owner)[0]![0]!, addresses: [owner] }]];
    rooms.addToCache('2', { ...room, strategies });
    expect(await rights.canJoinRoom({ roomId: '2' })).toMatchObject({ isAuthorized: false });

    rooms.addToCache('3', 'Come in!' as never);
    await expect(rights.canJoinRoom({ roomId: '3', address: owner })).rejects.toMatchObject({ code: 1 });
  });

  it('a server can take the list of guests out of a verdict, and the next guest still enters', async () => {
    rooms.addToCache('6', { ...room, strategies: only(owner, guest) });
    const { strategies } = await rights.canJoinRoom({ roomId: '6', address: owner });
    const { params } = strategies[0]![0]!.strategy;

    // The list itself can't be changed, but the record around it can lose the member. A server can
    // so shorten a verdict before it passes it on.
    expect(() => (params!['addresses'] as string[]).splice(0)).toThrow(TypeError);
    delete params!['addresses'];
    // The full list is back in the guest's verdict, so the deletion stayed within the owner's.
    expect(await rights.canJoinRoom({ roomId: '6', address: guest })).toMatchObject({
      isAuthorized: true,
      strategies: [[{ strategy: { params: { addresses: [owner, guest] } } }]],
    });
  });

  it('an app can ban a guest by changing the description that it has added', async () => {
    const description = { ...room, strategies: only(owner, guest) };
    rooms.addToCache('8', description);
    const mayEnter = async () => (await rights.canJoinRoom({ roomId: '8', address: guest })).isAuthorized;

    expect(await mayEnter()).toBe(true);
    // The description is changed in place, without a second `addToCache`. The earlier verdict must
    // not be reused just because the object is the same.
    (description.strategies[0]![0]!.params!['addresses'] as string[])[1] = stranger;
    expect(await mayEnter()).toBe(false);
  });

  it('equal checks share a verdict, also when the room is read again, and however its id is written', async () => {
    const [[check]] = only(owner) as [[Strategy]];
    // The same check with its members in another order and with an extra `addresses`, neither of
    // which may make it a different check.
    const other = { params: check.params, addresses: [stranger], name: check.name };
    const ask = async (roomId: string) => {
      // The clone gives new objects for each question, so sharing can't rest on the identity of
      // the description or its checks.
      rooms.addToCache('9', structuredClone({ ...room, strategies: [[check], [other]] }));
      return (await rights.canJoinRoom({ roomId, address: owner })).strategies.flat();
    };
    // Two checks, asked about twice, make four verdicts. The room is added as `9` but asked for as
    // `009` the second time, and the last three verdicts must still be the first one.
    const [first, ...others] = [...(await ask('9')), ...(await ask('009'))];
    for (const verdict of others) expect(verdict).toBe(first);
  });

  it('a room whose rule is one empty group is open to everybody', async () => {
    // An empty group has no check that could fail, so even a question without an address passes.
    // `null` for the sections counts as none.
    rooms.addToCache('4', { ...room, strategies: [[]], sections: null! });
    const everybody = { isAuthorized: true, strategies: [[]] };
    expect(await rights.fullRoomStrategies({ roomId: '4' })).toEqual({ roomId: '4', room: everybody, sections: {} });
  });
});

describe('A proxy wallet', () => {
  // The numbers 1, 2 and 3, padded to the 32 bytes of a private key, give the same wallets in each
  // run.
  const keys = { wallet: toHex(1, { size: 32 }), other: toHex(2, { size: 32 }), proxy: toHex(3, { size: 32 }) };
  // Viem returns the address in mixed case, while the tokens and the expected answers have it in
  // lower case, so the comparison has to ignore case.
  const proxy = privateKeyToAddress(keys.proxy);
  const [wallet, other] = [keys.wallet, keys.other].map((key) => signerDecoder(key).address) as [string, string];

  // Lets the wallet of `key` authorize the proxy for one minute, in milliseconds. `changes` comes
  // last and is signed as well, so a test can spoil one claim and keep the signature genuine.
  const authorize = (key: string, changes = {}): Promise<string> => {
    const { signer, decoder, address } = signerDecoder(key);
    const now = Date.now();
    const payload = { iss: address, exp: now + 60_000, sub: proxy.toLowerCase(), iat: now, ...changes };
    return new JWTGeneric(signer, decoder).setPayload(payload).sign();
  };
  // The signature covers the text of `roomId` and `authorizations` in this order, and is itself
  // added afterwards.
  const call = async (authorizations: string[], key = keys.proxy) => {
    const signed = { roomId: '1', authorizations };
    return { ...signed, signature: await signerDecoder(key).signer(JSON.stringify(signed)) };
  };

  it('speaks for all wallets that authorized it', async () => {
    const tokens = [await authorize(keys.wallet), await authorize(keys.other)];

    expect(RightService.proxyWalletAuthorisationStatus(tokens, proxy)).toEqual({
      isAuthorized: true,
      authorizations: [wallet, other].map((blockchainWalletAddress) => ({
        blockchainWalletAddress,
        proxyWallet: proxy.toLowerCase(),
        isAuthorized: true,
      })),
    });
    expect(await RightService.verifyPayloadSignatures(await call(tokens))).toEqual({
      isAuthorized: true,
      blockchainWallets: [wallet, other],
      proxyWalletAddress: proxy.toLowerCase(),
    });
  });

  // The tokens are made by functions, so that their times are taken when the test runs and not
  // when the table is built.
  it.each([
    { what: 'has expired', token: () => authorize(keys.other, { exp: Date.now() - 1 }) },
    { what: 'comes from the future', token: () => authorize(keys.other, { iat: Date.now() + 60_000 }) },
    { what: 'names another proxy', token: () => authorize(keys.other, { sub: wallet }) },
    { what: 'is signed by another than it says', token: () => authorize(keys.other, { iss: wallet }) },
  ])('speaks for nobody if one authorization $what', async ({ token }) => {
    // The first authorization is valid, yet its wallet is missing from the answer too: one bad
    // token spoils the whole call.
    const tokens = [await authorize(keys.wallet), await token()];
    expect(RightService.isProxyWalletAuthorized(tokens, proxy)).toBe(false);
    expect(await RightService.verifyPayloadSignatures(await call(tokens))).toMatchObject({
      isAuthorized: false,
      blockchainWallets: [],
    });
  });

  it('speaks for nobody if another key signed the call, or its members were moved', async () => {
    const tokens = [await authorize(keys.wallet)];
    const { roomId, ...rest } = await call(tokens);
    // The second call has the same members and values, but `roomId` now comes last. Its text
    // differs from the signed one, so the signature no longer fits.
    for (const forged of [await call(tokens, keys.other), { ...rest, roomId }]) {
      expect(await RightService.verifyPayloadSignatures(forged)).toMatchObject({ isAuthorized: false });
    }
  });

  it('speaks for nobody with more than 50 authorizations, of which none is checked', async () => {
    const tokens = Array.from<string>({ length: 50 }).fill(await authorize(keys.wallet));
    expect(await RightService.verifyPayloadSignatures(await call(tokens))).toMatchObject({ isAuthorized: true });
    // Fifty still pass, and the 51st is malformed. Reading it would throw, as the last test shows,
    // so a plain refusal means that the count was checked first.
    expect(await RightService.verifyPayloadSignatures(await call([...tokens, 'no.token']))).toEqual({
      isAuthorized: false,
      blockchainWallets: [],
      proxyWalletAddress: proxy.toLowerCase(),
    });
  });

  it('without authorizations is authorized, and speaks for nobody', async () => {
    // Nothing failed, so `isAuthorized` is true. It doesn't tell by itself that a wallet is spoken
    // for; the list does.
    expect(await RightService.verifyPayloadSignatures(await call([]))).toMatchObject({
      isAuthorized: true,
      blockchainWallets: [],
    });
  });

  it.each(['', 'no.token', 'bnVsbA==.bnVsbA==.0x'])('fails with the malformed authorization %j', (token) => {
    // A token that can't be read throws at once, while a readable one with a wrong claim gives
    // false. Callers have to handle both.
    expect(() => RightService.isProxyWalletAuthorized([token], proxy)).toThrow();
  });
});
