import { encodeDeployData, getContractAddress, type Address } from 'viem';
import { accountOf, type Account } from './accounts.ts';
import type { Anvil } from './anvil.ts';
import { compiledContracts, type CompiledContract } from './compile.ts';
import type { Send } from './transactions.ts';

/** Maps each contract's key in the address files to its Solidity name. */
export const contractNames = {
  creditHistory: 'ZerlinCreditHistory',
  eventZerlin: 'ZerlinEvent',
  identity: 'ZerlinIdentity',
  lost: 'ZerlinLost',
  message: 'ZerlinMessage',
  smartAsset: 'ZerlinSmartAsset',
  staking: 'ZerlinStaking',
  store: 'ZerlinStore',
  updateSmartAssets: 'ZerlinUpdate',
  userAction: 'ZerlinUserAction',
  whitelist: 'ZerlinWhitelist',
  zelk: 'Zelk',
} as const;

export type ContractKey = keyof typeof contractNames;

export interface DeployedContract extends CompiledContract {
  address: Address;
}

export type Contracts = Record<ContractKey, DeployedContract>;

/** A network's contracts. Their addresses are known in advance: each network has its own `maker`, who starts at nonce 0. */
export async function contractsOf(maker: Account, protocolVersion: 1 | 2): Promise<Contracts> {
  const compiled = await compiledContracts();
  return Object.fromEntries(
    Object.entries(contractNames).map(([key, name], nonce) => [
      key,
      {
        ...(compiled[name] ?? compiled[`${name}V${protocolVersion}`]!),
        address: getContractAddress({ from: maker.address, nonce: BigInt(nonce) }),
      },
    ]),
  ) as Contracts;
}

export const addressesOf = (contracts: Contracts): Record<ContractKey, Address> =>
  Object.fromEntries(Object.entries(contracts).map(([key, { address }]) => [key, address])) as Record<
    ContractKey,
    Address
  >;

export async function deploy(send: Send, maker: Account, contracts: Contracts): Promise<void> {
  const args = [addressesOf(contracts)];
  for (const { abi, bytecode } of Object.values(contracts)) {
    await send(maker.privateKey, { data: encodeDeployData({ abi, bytecode, args }), gas: 5_000_000n });
  }
}

/** The constructor arguments of the contracts that anybody may deploy, by Solidity name. */
interface PlainContracts {
  PlainErc20: [name: string, symbol: string, decimals: number];
  PlainErc721: [name: string, symbol: string];
}

export type PlainContract = {
  [Name in keyof PlainContracts]: [contract: Name, ...args: PlainContracts[Name]];
}[keyof PlainContracts];

/** Deploys a contract beside the protocol, unless the chain has it. Its address is the same on every chain. */
export async function deployOnce(node: Anvil, send: Send, [name, ...args]: PlainContract): Promise<DeployedContract> {
  const { abi, bytecode } = (await compiledContracts())[name]!;
  const deployer = accountOf(`deployer of ${[name, ...args].join(' ')}`);
  const address = getContractAddress({ from: deployer.address, nonce: 0n });
  if ((await node.request('eth_getCode', [address, 'latest'])) === '0x') {
    await send(deployer.privateKey, { data: encodeDeployData({ abi, bytecode, args }), gas: 5_000_000n });
  }
  return { abi, bytecode, address };
}
