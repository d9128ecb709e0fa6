import { encodeDeployData, getContractAddress, type Abi, type Address } from 'viem';
import type { Account } from './accounts.ts';
import { compiledContracts } from './compile.ts';
import type { Send } from './transactions.ts';

/** The contracts as the address files name them, each with its name in the sources. */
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

export interface DeployedContract {
  address: Address;
  abi: Abi;
}

/** Puts all contracts on the chain. Every network has a `maker` of its own who sent nothing before. */
export async function deploy(
  send: Send,
  maker: Account,
  protocolVersion: 1 | 2,
): Promise<Record<ContractKey, DeployedContract>> {
  const compiled = await compiledContracts();
  const keys = Object.keys(contractNames) as ContractKey[];
  const addresses = Object.fromEntries(
    keys.map((key, nonce) => [key, getContractAddress({ from: maker.address, nonce: BigInt(nonce) })]),
  ) as Record<ContractKey, Address>;

  const deployed: [ContractKey, DeployedContract][] = [];
  for (const key of keys) {
    const { abi, bytecode } = compiled[contractNames[key]] ?? compiled[`${contractNames[key]}V${protocolVersion}`]!;
    await send(maker.privateKey, { data: encodeDeployData({ abi, bytecode, args: [addresses] }), gas: 5_000_000n });
    deployed.push([key, { address: addresses[key], abi }]);
  }
  return Object.fromEntries(deployed) as Record<ContractKey, DeployedContract>;
}
