import { expect, it } from 'vitest';
import { isOwnerOnChain } from './owner-on-chain.ts';

const owner = '0x52908400098527886E0F7030069857D2E4169EE7';
const other = '0x8617E340B3D01FA5F11F306F4090FD50E238070D';

const walletOf = (address: string, answer = async () => owner) =>
  ({ address, contracts: { smartAssetContract: { methods: { ownerOf: () => ({ call: answer }) } } } }) as never;

it.each([
  ['its owner', owner, undefined, true],
  ['its owner, whose address came in other letters', owner.toLowerCase(), undefined, true],
  ['somebody else', other, undefined, false],
  ['somebody else, asking for the owner', other, owner.toLowerCase(), true],
])('the chain tells the certificate from %s', async (_, wallet, address, isOwner) => {
  expect(await isOwnerOnChain(walletOf(wallet), 42, address)).toBe(isOwner);
});

it('an outage is no answer', async () => {
  const down = () => Promise.reject(new Error('The node is down'));
  await expect(isOwnerOnChain(walletOf(owner, down), 42)).rejects.toThrow('The node is down');
});
