/*
 * Tests how the proxy service divides reads between the node and the indexing service, and how it
 * treats bad replies. The first tests give a wallet one canned reply and compare the URLs it asks
 * for. The later ones run against a shared world with the indexing service enabled, where
 * `indexing.fail` and `chain.front.fail` replace the replies of either side. They check that each
 * source stands in for the other, and that a reply of the wrong shape is an error and not an
 * answer.
 */
import type { Fault } from '@zerlin/sandbox/server';
import { describe, expect, it, vi } from 'vitest';
import { addressFile } from '../../../../../test/address-file.ts';
import { startWorld } from '../../../../../test/world.ts';
import type { HttpFetch } from '../../../libs/http-client.ts';
import { Zerlin } from '../../../zerlin/zerlin.ts';

const { sandbox, brand, builder, chain, indexing } = await startWorld({ blockchainProxy: { enable: true } });
const owner = '0xf39Fd6e51aad88F6F4ce6aB8827279cffFb92266';
const event = (returnValues: object) => ({ returnValues, blockNumber: 1, transactionHash: '0x01' });

/** A wallet whose indexing service gives this reply. */
async function indexedWallet(reply: unknown) {
  // Each request gets the same reply, whatever its URL, so the recorded URLs are what shows that
  // the right thing was asked.
  const httpFetch = vi.fn<HttpFetch>().mockResolvedValue(reply);
  const builder = await new Zerlin().init('testnet', {
    httpFetch,
    protocolConfiguration: addressFile,
    blockchainProxy: { enable: true, host: 'https://index.example' },
  });
  const { proxy, pastEvents } = builder.readOnlyWallet()['services'];
  return { proxy, pastEvents, asked: () => httpFetch.mock.calls.map(([url]) => url) };
}

describe('The indexing service', () => {
  // The longest id is the largest 256-bit number, given as text because a JavaScript number would
  // lose digits. The id -1 is also accepted, since the pattern allows a leading minus.
  it.each([42, '42', '115792089237316195423570985008687907853269984665640564039457584007913129639935', -1])(
    'is asked for the owner of certificate %s',
    async (certificateId) => {
      const { proxy, asked } = await indexedWallet(owner);

      expect(await proxy.ownerOf(certificateId)).toBe(owner);
      expect(asked()).toEqual([`https://index.example/nft/testnet/ownerOf/${certificateId}`]);
    },
  );

  // "1/../42" could resolve to the path of another certificate. "0x2a" and "1e3" are numbers to
  // JavaScript but not plain digits, and null turns into the text "null". The check runs before
  // any request, so nothing is asked.
  it.each(['1/../42', '42?', '', ' 42', '0x2a', '1e3', null])(
    'is not asked for a malformed certificate id: %j',
    async (certificateId) => {
      const { proxy, asked } = await indexedWallet(owner);

      await expect(proxy.ownerOf(certificateId as string)).rejects.toThrow('no certificate id');
      expect(asked()).toEqual([]);
    },
  );

  it('gives the address of an identity as last validated', async () => {
    const { proxy, asked } = await indexedWallet([
      event({ _identity: owner, _uri: 'https://old.example' }),
      event({ _identity: owner, _uri: 'https://new.example' }),
    ]);

    // The address is passed in lower case, but the query carries its checksummed form. Of the two
    // events the last in the list wins, so the log must arrive oldest first.
    expect(await proxy.getAddressURI('0xf39fd6e51aad88f6f4ce6ab8827279cfffb92266')).toBe('https://new.example');
    expect(asked()).toEqual([
      `https://index.example/77/contract/${addressFile.contractAdresses['identity']}/URIValidate` +
        '?returnValues._identity=0xf39Fd6e51aad88F6F4ce6aB8827279cffFb92266',
    ]);
  });

  it('searches the log by contract, event, values and blocks', async () => {
    const { pastEvents, asked } = await indexedWallet([]);

    await pastEvents.getPastEvents('smartAssetContract', 'Transfer', {
      filter: { _tokenId: 42, _to: 'a&b' },
      fromBlock: 0,
      toBlock: 'latest',
    });

    // The "&" inside a value is encoded as "%26"; otherwise "b" would become a parameter of its
    // own.
    expect(asked()[0]).toMatch(
      /\/Transfer\?returnValues\._tokenId=42&returnValues\._to=a%26b&toBlock=latest&fromBlock=0$/,
    );
    await expect(pastEvents.getPastEvents('messageContract', 'MessageSent')).rejects.toThrow(
      'this contract does not exist messageContract',
    );
  });
});

it.each([
  ['a number', 1_700_000_000, 1_700_000_000],
  ['a text of digits', '1700000000', 1_700_000_000],
  ['absent', undefined, undefined],
])('The time of an event is a number of seconds if the reply’s is %s', async (_, timestamp, seconds) => {
  const { pastEvents } = await indexedWallet([{ ...event({ _tokenId: 42 }), timestamp }]);

  // `toBe` compares strictly: the text must have become a number, and an absent time must stay
  // undefined and not turn into NaN.
  expect((await pastEvents.getPastEvents('smartAssetContract', 'Transfer'))[0]!.timestamp).toBe(seconds);
});

describe('The owner of a certificate', () => {
  const ownerRoute = '/nft/:network/ownerOf/:id';
  // A function supplies the reply itself: here the brand's address, a well-formed but outdated
  // owner once the certificate has been passed on. The other faults give no usable reply.
  const faults: [string, Fault][] = [
    ['is behind', () => brand.account.address],
    ['fails', 500],
    ['talks nonsense', 'no JSON'],
    ['breaks off', 'cut off'],
    ['never answers', 'silent'],
  ];

  it.each(faults)('is known although the indexing service %s, and can pass the certificate on', async (_, fault) => {
    const { id, passphrase } = await brand.mint();
    const { address, methods } = builder.fromRandomMnemonic();
    indexing.fail(ownerRoute, fault);

    // From here on the node names the new wallet as owner, while the indexing service would still
    // name the brand or fail. The reads below succeed because the node is asked first.
    await methods.requestCertificateOwnership(id, passphrase);

    expect((await methods.getCertificate(id, undefined, { owner: true })).owner).toMatchObject({ isOwner: true });
    expect(await methods.ownerOf(id)).toMatchObject({ address, isOwner: true });
    await methods.destroyCertificate(id);
    expect(await methods.ownerOf(id)).toMatchObject({ hasOwner: true, isOwner: false });
  });

  // The outdated reply is skipped, because an owner named by the node is believed and the indexing
  // service is then not asked.
  it.each(faults.slice(1))('comes from the indexing service while the node %s', async (_, fault) => {
    const { id } = await brand.mint();
    const { proxy } = builder.readOnlyWallet()['services'];
    // Only these two timers are faked, so that the node's time limit can be skipped without
    // waiting.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    try {
      chain.front.fail('eth_call', fault);
      const owner = proxy.ownerOf(id);
      // Time may advance only once the node has been asked; before that, the limit might not be
      // running yet.
      await expect.poll(() => chain.front.asked('eth_call')).toHaveLength(1);
      // A silent node never settles, so only the limit of 5000 milliseconds hands over to the
      // indexing service. The other faults reject by themselves.
      if (fault === 'silent') vi.advanceTimersByTime(5000);

      expect(await owner).toBe(brand.account.address);
    } finally {
      vi.useRealTimers();
    }
  });
});

describe('A malformed reply of the indexing service', () => {
  const page = '<!doctype html><p>Log in to the hotel’s network</p>';
  const reader = builder.fromRandomMnemonic();
  const { proxy, messages, certificates } = reader['services'];
  const reads = {
    owner: () => proxy.ownerOf(42),
    certificates: () => proxy.getAllMyCertificateIds(),
    'message ids': () => proxy.getAllMyMessageIds(),
    'read receipt': () => messages.isMessageRead(1),
    identity: () => proxy.getAddressURI(owner),
  };

  // Besides a web page, the cases include valid JSON of the wrong shape: an owner wrapped in an
  // object, an id that contains a path, and a message event without `_messageId`, which would
  // otherwise be converted to NaN.
  it.each<[keyof typeof reads, unknown]>([
    ['owner', page],
    ['owner', { owner }],
    ['certificates', page],
    ['certificates', [{ tokenId: '../1' }]],
    ['message ids', [event({ _receiver: owner })]],
    ['read receipt', page],
    ['read receipt', [{ error: 'Try later' }]],
    ['read receipt', [event({})]],
    ['identity', [event({ _identity: owner, _uri: 1 })]],
  ])('fails the read of the %s: %j', async (read, reply) => {
    indexing.fail('*', () => reply);

    await expect(reads[read]()).rejects.toThrow('malformed reply');
  });

  it('names no owner, and is not cached as a read receipt', async () => {
    const certificate = await brand.mint({ owner: reader.address as `0x${string}` });
    const messageId = await brand.send(certificate);

    indexing.fail('*', () => page);
    // Here the malformed reply does not reject: `certificates.ownerOf` reports that there is no
    // owner.
    expect(await certificates.ownerOf(42)).toMatchObject({ hasOwner: false, address: undefined });
    // The search for the sent message gets a valid event while other requests get the page, so
    // `getMessage` finds its message and fails only at a later read.
    indexing.fail('*', ({ path }) =>
      path.endsWith('MessageSent') ? [event({ _tokenId: certificate.id, _messageId: messageId })] : page,
    );
    await expect(messages.getMessage({ messageId })).rejects.toThrow('malformed reply');

    indexing.heal();
    // A receipt kept from the malformed reply would show the message as read.
    expect((await messages.getMessage({ messageId })).isRead).toBe(false);
  });
});

it('A node that names four billion certificates is not believed', async () => {
  const direct = await new Zerlin().init('testnet', { httpFetch: sandbox.httpFetch });
  // The node's reply is one 256-bit word, 4e9 as "ee6b2800" padded to 64 digits. Taken as the
  // balance, it would mean one call for each of four billion indexes, so the list is refused by
  // its length.
  chain.front.fail('eth_call', () => `0x${(4e9).toString(16).padStart(64, '0')}`);

  await expect(direct.fromRandomMnemonic()['services'].proxy.getAllMyCertificateIds()).rejects.toThrow('too long');
});
