import type { Network } from '@zerlin/deployment';
import {
  createClient,
  custom,
  encodeFunctionData,
  getAbiItem,
  type Address,
  type Hash,
  type Hex,
  type TransactionReceipt,
} from 'viem';
import { privateKeyToAddress } from 'viem/accounts';
import { getContractEvents, readContract, simulateContract } from 'viem/actions';
import type { Service } from '../server.ts';
import { accountOf, type Account } from './accounts.ts';
import type { Anvil } from './anvil.ts';
import { addressesOf, type ContractKey, type Contracts } from './deploy.ts';
import type { Send } from './transactions.ts';

/** What the wallet gives a transaction at most. */
const gasLimit = 400_000n;

export interface ChainEvent {
  event: string;
  /** By name, addresses checksummed. */
  args: Record<string, unknown>;
  blockNumber: bigint;
  /** Of its block, in seconds. */
  timestamp: number;
  transactionHash: Hash;
  /** Its place in the block. */
  logIndex: number;
}

export interface NetworkChainParts {
  network: Network;
  chainId: number;
  protocolVersion: 1 | 2;
  /** Where the node answers, with faults if a test wishes. */
  nodeUrl: string;
  front: Service;
  anvil: Anvil;
  send: Send;
  maker: Account;
  contracts: Contracts;
}

/** A network: its own contracts on a chain that it may share with others. Time, blocks and snapshots are the chain's. */
export class NetworkChain {
  readonly network: Network;
  readonly chainId: number;
  readonly protocolVersion: 1 | 2;
  readonly nodeUrl: string;
  readonly addresses: Record<ContractKey, Address>;
  readonly accounts: Record<'maker' | 'brand', Account>;
  /** What was asked of the node, and its faults: `front.fail('eth_sendRawTransaction', new Error('OldNonce'), 1)`. */
  readonly front: Service;

  /** Whether an address without coins gets one when it asks for its transaction count, as before each transaction. */
  fundsNewcomers = true;
  /** How far the node says to be ahead of the true last block, since mining tens of thousands takes minutes. */
  blocksAhead = 0;

  readonly #anvil: Anvil;
  readonly #send: Send;
  readonly #contracts: Contracts;
  readonly #client;

  constructor({ anvil, send, maker, contracts, ...parts }: NetworkChainParts) {
    this.network = parts.network;
    this.chainId = parts.chainId;
    this.protocolVersion = parts.protocolVersion;
    this.nodeUrl = parts.nodeUrl;
    this.front = parts.front;
    this.addresses = addressesOf(contracts);
    this.accounts = { maker, brand: accountOf('brand') };
    this.#anvil = anvil;
    this.#send = send;
    this.#contracts = contracts;
    this.#client = createClient({
      cacheTime: 0,
      transport: custom(
        { request: ({ method, params }) => this.answer(method, params as unknown[]) },
        { retryCount: 0 },
      ),
    });
  }

  read(contract: ContractKey, name: string, args: readonly unknown[] = []): Promise<unknown> {
    const { address, abi } = this.#contracts[contract];
    return readContract(this.#client, { address, abi, functionName: name, args });
  }

  /** Waits until it is mined; fails with the contract's reason. */
  async send(
    privateKey: Hex,
    contract: ContractKey,
    name: string,
    args: readonly unknown[] = [],
  ): Promise<TransactionReceipt> {
    const { address, abi } = this.#contracts[contract];
    const call = { abi, functionName: name, args };
    await simulateContract(this.#client, { ...call, address, account: privateKeyToAddress(privateKey), gas: gasLimit });
    return this.#send(privateKey, { to: address, data: encodeFunctionData(call), gas: gasLimit });
  }

  /** The contract's events of this name, oldest first. */
  async logs(
    contract: ContractKey,
    event: string,
    { fromBlock = 0n, toBlock }: { fromBlock?: bigint; toBlock?: bigint } = {},
  ): Promise<ChainEvent[]> {
    const { address, abi } = this.#contracts[contract];
    if (!getAbiItem({ abi, name: event })) throw new Error(`${contract} has no event ${event}`);
    const logs = await getContractEvents(this.#client, { address, abi, eventName: event, fromBlock, toBlock });
    return logs.map(({ args, blockNumber, blockTimestamp, transactionHash, logIndex }) => ({
      event,
      args: args as Record<string, unknown>,
      blockNumber,
      timestamp: Number(blockTimestamp),
      transactionHash,
      logIndex,
    }));
  }

  async mine(blocks = 1): Promise<void> {
    await this.#anvil.ask('anvil_mine', [blocks]);
  }

  /** While off, transactions wait for `mine`. */
  async mineEachTransaction(on: boolean): Promise<void> {
    await this.#anvil.ask('evm_setAutomine', [on]);
  }

  /** Mines a block at this time, from which the chain's clock goes on. */
  async setTime(seconds: number): Promise<void> {
    await this.#anvil.ask('evm_setNextBlockTimestamp', [seconds]);
    await this.mine();
  }

  async snapshot(): Promise<string> {
    return (await this.#anvil.ask('evm_snapshot')) as string;
  }

  /** Undoes all since the snapshot, which is used up by it. */
  async goBack(snapshot: string): Promise<void> {
    if (!(await this.#anvil.ask('evm_revert', [snapshot]))) throw new Error(`There is no snapshot ${snapshot}`);
  }

  /** Ends all that a test had the node do; what was sent meanwhile is mined. */
  async calm(): Promise<void> {
    this.front.calm();
    this.fundsNewcomers = true;
    this.blocksAhead = 0;
    await this.mineEachTransaction(true);
  }

  /** What the front answers to a call of the wallet. */
  async answer(method: string, params: readonly unknown[]): Promise<unknown> {
    switch (method) {
      case 'eth_getTransactionCount':
        if (this.fundsNewcomers) await this.#fund(params[0] as Address);
        break;
      case 'eth_blockNumber':
        return `0x${((await this.#lastBlock()) + this.blocksAhead).toString(16)}`;
      case 'eth_getLogs': {
        // The node refuses to look beyond its last block, where there is nothing yet.
        const { fromBlock } = params[0] as { fromBlock?: string };
        if (Number(fromBlock) > (await this.#lastBlock())) return [];
      }
    }
    return this.#anvil.ask(method, params);
  }

  async #lastBlock(): Promise<number> {
    return Number(await this.#anvil.ask('eth_blockNumber'));
  }

  /** Claimers pay for their gas, and nobody else gives them a coin. */
  async #fund(address: Address): Promise<void> {
    if (Number(await this.#anvil.ask('eth_getBalance', [address, 'latest'])) === 0) {
      await this.#anvil.ask('anvil_setBalance', [address, `0x${(10n ** 18n).toString(16)}`]);
    }
  }
}
