import type { Network } from '@zerlin/deployment';
import { encodeFunctionData, getAbiItem, type Address, type Hash, type Hex } from 'viem';
import { getContractEvents } from 'viem/actions';
import { accountOf, type Account } from './accounts.ts';
import { addressesOf, type ContractKey } from './deploy.ts';
import { gasLimit, PlainChain, type ChainParts } from './plain-chain.ts';

export interface ChainEvent {
  event: string;
  /** The event's arguments by name; addresses are checksummed. */
  args: Record<string, unknown>;
  blockNumber: bigint;
  /** The block's timestamp, in seconds. */
  timestamp: number;
  /** When the sandbox first saw the event, in milliseconds. */
  recordedAt: number;
  transactionHash: Hash;
  logIndex: number;
}

export type ContractCall = [contract: ContractKey, name: string, ...args: unknown[]];

interface NetworkChainParts extends ChainParts<ContractKey> {
  network: Network;
  protocolVersion: 1 | 2;
  maker: Account;
}

/** A network's contracts on a chain. Networks with the same chain id share time, blocks and snapshots. */
export class NetworkChain extends PlainChain<ContractKey> {
  readonly network: Network;
  readonly protocolVersion: 1 | 2;
  readonly addresses: Record<ContractKey, Address>;
  readonly accounts: Record<'maker' | 'brand', Account>;

  constructor({ network, protocolVersion, maker, ...parts }: NetworkChainParts) {
    super(parts);
    this.network = network;
    this.protocolVersion = protocolVersion;
    this.addresses = addressesOf(parts.contracts);
    this.accounts = { maker, brand: accountOf('brand') };
  }

  /** Sends many transactions, without asking first whether each would fail: a failure has no revert reason. */
  async sendAll(privateKey: Hex, calls: readonly ContractCall[]): Promise<void> {
    for (const [contract, functionName, ...args] of calls) {
      const { address, abi } = this.contracts[contract];
      await this.sendTransaction(privateKey, {
        to: address,
        data: encodeFunctionData({ abi, functionName, args }),
        gas: gasLimit,
      });
    }
  }

  /** The contract's events of this name, oldest first. */
  async logs(
    contract: ContractKey,
    event: string,
    { fromBlock = 0n, toBlock }: { fromBlock?: bigint; toBlock?: bigint } = {},
  ): Promise<ChainEvent[]> {
    const { address, abi } = this.contracts[contract];
    if (!getAbiItem({ abi, name: event })) throw new Error(`${contract} has no event ${event}`);
    const logs = await getContractEvents(this.client, { address, abi, eventName: event, fromBlock, toBlock });
    return logs.map(({ args, blockNumber, blockTimestamp, transactionHash, logIndex }) => ({
      event,
      args: args as Record<string, unknown>,
      blockNumber,
      timestamp: Number(blockTimestamp),
      recordedAt: this.anvil.recordedAt(transactionHash, Number(blockTimestamp)),
      transactionHash,
      logIndex,
    }));
  }
}
