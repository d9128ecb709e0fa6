import { deployment } from '@zerlin/deployment';
import { startSandbox, type Sandbox } from '@zerlin/sandbox';
import { V2 } from '@zerlin/zerlin-abi';
import { decodeFunctionData, parseTransaction, type Hex } from 'viem';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { Zerlin } from '../src/index.ts';

vi.mock(import('../src/core/libs/promise/pause.ts'), () => ({
  pause: async (milliseconds) => {
    await new Promise((resolve) => setTimeout(resolve, 50)); // a newcomer's coin needs some time to come
    vi.setSystemTime(Date.now() + milliseconds);
  },
}));

const { brandRewardAddress, walletRewardAddress } = deployment;

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.stop());

// Protocol version 1, then version 2.
describe.each(['testnet', 'mumbai'] as const)('On %s', (network) => {
  it('a certificate is issued, claimed, proven, passed on, and tells what its brand has to say', async () => {
    const { account, products } = await sandbox.brand(network);
    const builder = await new Zerlin().init(network, {
      httpFetch: sandbox.httpFetch,
      defaultZerlinPrivacyGateway: `${sandbox.url}/sandbox/issuer/${network}`,
    });
    const brand = builder.fromPrivateKey(account.privateKey);
    const [anna, ben, stranger] = [1, 2, 3].map(() => builder.fromRandomMnemonic());

    // The brand issues a certificate for a watch, and prints its passphrase on the card in the box.
    const { certificateId, passphrase } = await brand.methods.createAndStoreCertificate({ content: products.watch });

    // Anna scans the card: the watch is genuine, and she can claim it.
    const found = await anna!.methods.getCertificate(certificateId, passphrase);
    expect(found).toMatchObject({
      content: { isAuthentic: true, data: { name: products.watch['name'] } },
      issuer: { isIdentityAuthentic: true, isIdentityVerified: true },
      isRequestable: true,
      owner: { isOwner: false },
    });

    await anna!.methods.requestCertificateOwnership(certificateId, passphrase);
    expect(await anna!.methods.ownerOf(certificateId)).toMatchObject({ isOwner: true });

    // Somebody else finds the card. It has been used.
    await expect(ben!.methods.requestCertificateOwnership(certificateId, passphrase)).rejects.toMatchObject([
      { code: 'token.requestable', isTrue: false },
    ]);

    // Anna proves that the watch is hers to somebody who knows nothing but the link.
    const { link } = await anna!.methods.createCertificateProofLink(certificateId);
    const verifyProof = () => stranger!.methods.isCertificateProofValidFromLink(link);
    expect(await verifyProof()).toMatchObject({ isTrue: true, code: 'proof.token.valid' });

    // She gives it to Ben. What she proved before holds no more.
    await anna!.methods.transfer(certificateId, ben!.address);
    expect(await ben!.methods.ownerOf(certificateId)).toMatchObject({ isOwner: true });
    expect(await verifyProof()).toMatchObject({ isTrue: false, code: 'proof.token.notowner' });
    await expect(anna!.methods.transfer(certificateId, anna!.address)).rejects.toThrow('not the owner');

    // The watch has been serviced, and Ben agrees that it has.
    const { zerlinEventId } = await brand.methods.createAndStoreZerlinEvent({
      certificateId,
      content: { $schema: products.watch.$schema, name: 'Serviced' },
    });
    const history = async () =>
      (await ben!.methods.getCertificate(certificateId, undefined, { issuer: true, zerlinEvents: true })).events!
        .zerlinEvents;
    expect(await history()).toMatchObject([{ pending: true, content: { isAuthentic: true } }]);
    await ben!.methods.acceptZerlinEvent(zerlinEventId);
    expect(await history()).toMatchObject([{ pending: false, content: { data: { name: 'Serviced' } } }]);

    // The brand writes to whoever has the watch now.
    const { messageId } = await brand.methods.createAndStoreMessage({
      certificateId,
      content: { $schema: products.watch.$schema, name: 'Come and see us' },
    });
    expect(await ben!.methods.getMyMessages()).toMatchObject([
      { isRead: false, from: brand.address, content: { isAuthentic: true, data: { name: 'Come and see us' } } },
    ]);
    expect(await ben!.methods.markAsRead(messageId)).toMatchObject({ isTrue: true });
    expect(await ben!.methods.getMessage({ messageId })).toMatchObject({ isRead: true });
    expect(await anna!.methods.getMyMessages()).toEqual([]);

    // An owner's answers reward whoever made the wallet, and all else whoever serves the brand.
    const { addresses, front } = await sandbox.chain(network);
    const rewards = front.asked('eth_sendRawTransaction').flatMap(({ body }) => {
      const { to, data } = parseTransaction((body as { params: [Hex] }).params[0]);
      if (to !== addresses.store.toLowerCase()) return [];
      const { functionName, args } = decodeFunctionData({ abi: V2.ZerlinStore, data: data! });
      return [[functionName, [brandRewardAddress, walletRewardAddress].find((each) => args!.includes(each as never))]];
    });
    expect(Object.fromEntries(rewards)).toEqual({
      hydrateToken: brandRewardAddress,
      requestToken: brandRewardAddress,
      createEvent: brandRewardAddress,
      acceptEvent: walletRewardAddress,
      createMessage: brandRewardAddress,
      readMessage: walletRewardAddress,
    });
  });
});
