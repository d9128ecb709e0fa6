import { deployment } from '@zerlin/deployment';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { accountOf } from '../chain/accounts.ts';
import { startSandbox, type Sandbox } from '../index.ts';
import { roomContract } from './room-descriptions.ts';

let sandbox: Sandbox;
beforeAll(async () => {
  sandbox = await startSandbox();
});
afterAll(() => sandbox.stop());

it.each([
  { network: 'polygon', chainId: '137' },
  { network: 'mumbai', chainId: '80001' },
] as const)('A room on $network is a token whose URI leads to its description', async ({ network, chainId }) => {
  const [owner, buyer] = [accountOf('room owner'), accountOf('room buyer')];
  const rooms = sandbox.services.roomDescriptions;
  const description = { strategies: [[]], sections: [{ id: 'lounge' }] };

  const id = await rooms.open(network, owner.address, description);
  await rooms.transfer(network, id, owner, buyer.address);

  const chain = await sandbox.chain(network);
  const contract = await roomContract(chain);
  expect(contract.address).toBe(deployment.roomChains.contracts[chainId]);
  expect(await chain.read(contract, 'ownerOf', [id])).toBe(buyer.address);
  expect(await sandbox.httpFetch((await chain.read(contract, 'tokenURI', [id])) as string)).toEqual(description);
  await expect(chain.read(contract, 'ownerOf', [BigInt(id) + 100n])).rejects.toThrow('no such token');
});
