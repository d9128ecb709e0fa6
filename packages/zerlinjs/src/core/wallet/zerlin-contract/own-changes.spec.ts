import { toHex, type Address } from 'viem';
import { expect, it, vi } from 'vitest';
import { startWorld } from '../../../../test/world.ts';
import type { ZerlinWallet } from '../zerlin-wallet.ts';

const { brand, builder, chain } = await startWorld();
const issuer = brand.account.address;

async function ownerOfProduct() {
  const wallet = builder.fromRandomMnemonic();
  const { id } = await brand.mint({ owner: wallet.address as Address });
  return { wallet, id };
}

/** From now on the node answers as of `block`. Another one behind the same URL names the latest block. */
function fallBehind(block: number, latest = block): void {
  chain.front.fail('eth_blockNumber', () => toHex(latest));
  chain.front.fail('eth_call', ({ body }) => {
    const [call, asked = 'latest'] = (body as { params: [unknown, string?] }).params;
    if (asked !== 'latest' && Number(asked) > block) throw new Error('header not found');
    return chain.answer('eth_call', [call, toHex(block)]);
  });
}

type Step<Result = unknown> = (wallet: ZerlinWallet, id: number) => Promise<Result>;

it.each<[string, change: Step, read: Step, before: unknown, after: unknown]>([
  [
    'A product that its owner has declared missing',
    ({ methods }, id) => methods.setMissingStatus(id),
    ({ methods }, id) => methods.isMissing(id),
    false,
    true,
  ],
  [
    'A code by which the owner gives the product away',
    ({ methods }, id) => methods.createCertificateRequestOwnershipLink(id, 'abc123xyz789'),
    ({ passphrases }, id) => passphrases.isPassphraseCurrent(id, 'abc123xyz789', 'request'),
    false,
    true,
  ],
  [
    'A product that was destroyed',
    ({ methods }, id) => methods.destroyCertificate(id),
    async ({ methods }, id) => (await methods.ownerOf(id)).isOwner,
    true,
    false,
  ],
  [
    'A brand that may no longer write',
    ({ methods }, id) => methods.setMessageAuthorizationFor(id, issuer, false),
    async ({ methods }, id) => (await methods.getMessageSenders({ certificateId: id }))[issuer],
    true,
    false,
  ],
])('%s stays so, though a node is behind that', async (_, change, read, before, after) => {
  const { wallet, id } = await ownerOfProduct();
  const block = await wallet.web3.getBlockNumber();
  if (before) expect(await read(wallet, id)).toBe(before);
  await change(wallet, id);
  const latest = await wallet.web3.getBlockNumber();

  fallBehind(block);
  expect(await read(wallet, id)).toBe(after);
  fallBehind(block, latest);
  expect(await read(wallet, id)).toBe(after);
});

it('A claimed product is its new owner’s, though the node is behind the claim', async () => {
  const wallet = builder.fromRandomMnemonic();
  const beforeMint = await wallet.web3.getBlockNumber();
  const { id, passphrase } = await brand.mint();
  const block = await wallet.web3.getBlockNumber();
  await wallet.methods.requestCertificateOwnership(id, passphrase);

  fallBehind(beforeMint);
  expect((await wallet.methods.ownerOf(id)).isOwner).toBe(true);
  fallBehind(block);
  expect((await wallet.methods.getCertificate(id, passphrase, { owner: true })).owner?.isOwner).toBe(true);
  expect((await builder.fromRandomMnemonic().methods.ownerOf(id)).address).toBe(issuer.toLowerCase());
});

it('What another phone has changed since counts, and a node that agrees is asked only once', async () => {
  const { wallet, id } = await ownerOfProduct();
  await wallet.methods.setMissingStatus(id);
  const asked = async () => {
    chain.front.forget();
    const isMissing = await wallet.methods.isMissing(id);
    return [isMissing, chain.front.asked().map(({ name }) => name)];
  };
  expect(await asked()).toEqual([true, ['eth_call']]);

  await builder.fromPrivateKey(wallet.privateKey!).methods.unsetMissingStatus(id);
  expect(await asked()).toEqual([false, ['eth_call', 'eth_blockNumber', 'eth_call']]);
  expect(await asked()).toEqual([false, ['eth_call']]);
});

it('A node that doesn’t catch up within an hour counts again', async () => {
  const { wallet, id } = await ownerOfProduct();
  const block = await wallet.web3.getBlockNumber();
  await wallet.methods.setMissingStatus(id);
  fallBehind(block);

  const now = Date.now();
  const isMissingAfter = (minutes: number) => {
    vi.spyOn(Date, 'now').mockReturnValue(now + minutes * 60_000);
    return wallet.methods.isMissing(id);
  };
  expect([await isMissingAfter(59), await isMissingAfter(61)]).toEqual([true, false]);
});
