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
import {
  addressesOf,
  deployOnce,
  type ContractKey,
  type Contracts,
  type DeployedContract,
  type PlainContract,
} from './deploy.ts';
import type { RecordingAnvil } from './recording-times.ts';
import type { Send } from './transactions.ts';

/** The same gas limit as the wallet's. */
const gasLimit = 400_000n;
/** Transactions whose gas fits into one block. */
const batchSize = 50;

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

/** One of the protocol's, by its key, or one that `deployed` returned. */
type AnyContract = ContractKey | DeployedContract;

export interface NetworkChainParts {
  network: Network;
  chainId: number;
  protocolVersion: 1 | 2;
  /** The URL of `front`, the JSON-RPC proxy before the node. */
  nodeUrl: string;
  front: Service;
  anvil: RecordingAnvil;
  send: Send;
  maker: Account;
  contracts: Contracts;
}

/** A network's contracts on a chain. Networks with the same chain id share time, blocks and snapshots. */
export class NetworkChain {
  readonly network: Network;
  readonly chainId: number;
  readonly protocolVersion: 1 | 2;
  readonly nodeUrl: string;
  readonly addresses: Record<ContractKey, Address>;
  readonly accounts: Record<'maker' | 'brand', Account>;
  /** The node's request log and faults: `front.fail('eth_sendRawTransaction', new Error('OldNonce'), 1)`. */
  readonly front: Service;

  /** Gives an empty account one coin when its nonce is requested, which a wallet does before each transaction. */
  fundsNewcomers = true;
  /** Added to the reported block number, because really mining tens of thousands of blocks takes minutes. */
  blocksAhead = 0;

  readonly #anvil: RecordingAnvil;
  readonly #send: Send;
  readonly #contracts: Contracts;
  readonly #client;
  readonly #plainContracts = new Map<string, Promise<DeployedContract>>();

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

  /**
   * A contract that is not part of the protocol, deployed at its first use.
   *
   *     const coins = await chain.deployed('PlainErc20', 'Alphabet', 'ABC', 18);
   *     await chain.send(anyKey, coins, 'mint', [owner, 10n]);
   */
  deployed(...plain: PlainContract): Promise<DeployedContract> {
    const key = plain.join(' ');
    const contract = this.#plainContracts.get(key) ?? deployOnce(this.#anvil, this.#send, plain);
    this.#plainContracts.set(key, contract);
    return contract;
  }

  read(contract: AnyContract, name: string, args: readonly unknown[] = []): Promise<unknown> {
    const { address, abi } = this.#find(contract);
    return readContract(this.#client, { address, abi, functionName: name, args });
  }

  /** Sends a transaction and waits until it is mined; throws the contract's revert reason. */
  async send(
    privateKey: Hex,
    contract: AnyContract,
    name: string,
    args: readonly unknown[] = [],
  ): Promise<TransactionReceipt> {
    const { address, abi } = this.#find(contract);
    const call = { abi, functionName: name, args };
    await simulateContract(this.#client, { ...call, address, account: privateKeyToAddress(privateKey), gas: gasLimit });
    return this.#send(privateKey, { to: address, data: encodeFunctionData(call), gas: gasLimit });
  }

  /** Sends transactions together, which is much faster than one by one. A failure comes without its revert reason. */
  async sendAll(privateKey: Hex, calls: readonly ContractCall[]): Promise<void> {
    const transactions = calls.map(([contract, functionName, ...args]) => {
      const { address, abi } = this.#contracts[contract];
      return { to: address, data: encodeFunctionData({ abi, functionName, args }), gas: gasLimit };
    });
    while (transactions.length) await this.#send(privateKey, ...transactions.splice(0, batchSize));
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
      recordedAt: this.#anvil.recordedAt(transactionHash, Number(blockTimestamp)),
      transactionHash,
      logIndex,
    }));
  }

  async mine(blocks = 1): Promise<void> {
    await this.#anvil.request('anvil_mine', [blocks]);
  }

  /** Switches automining. While it is off, transactions stay pending until `mine`. */
  async mineEachTransaction(on: boolean): Promise<void> {
    await this.#anvil.request('evm_setAutomine', [on]);
  }

  /** Mines a block with this timestamp; the chain's clock continues from there. */
  async setTime(seconds: number): Promise<void> {
    await this.#anvil.request('evm_setNextBlockTimestamp', [seconds]);
    await this.mine();
  }

  async snapshot(): Promise<string> {
    return (await this.#anvil.request('evm_snapshot')) as string;
  }

  /** Reverts the chain to a snapshot. Each snapshot works only once. */
  async goBack(snapshot: string): Promise<void> {
    this.#plainContracts.clear();
    if (!(await this.#anvil.request('evm_revert', [snapshot]))) throw new Error(`There is no snapshot ${snapshot}`);
  }

  /** Resets the faults and settings that a test changed, and mines pending transactions. */
  async calm(): Promise<void> {
    this.front.calm();
    this.fundsNewcomers = true;
    this.blocksAhead = 0;
    await this.mineEachTransaction(true);
  }

  /** Handles a JSON-RPC call: applies `fundsNewcomers` and `blocksAhead`, and forwards the rest to anvil. */
  async answer(method: string, params: readonly unknown[]): Promise<unknown> {
    switch (method) {
      case 'eth_getTransactionCount':
        if (this.fundsNewcomers) await this.#fund(params[0] as Address);
        break;
      case 'eth_blockNumber':
        return `0x${((await this.#lastBlock()) + this.blocksAhead).toString(16)}`;
      case 'eth_getLogs': {
        // anvil rejects a `fromBlock` after its last block, which `blocksAhead` can cause.
        const { fromBlock } = params[0] as { fromBlock?: string };
        if (Number(fromBlock) > (await this.#lastBlock())) return [];
      }
    }
    return this.#anvil.request(method, params);
  }

  #find(contract: AnyContract): DeployedContract {
    return typeof contract === 'string' ? this.#contracts[contract] : contract;
  }

  async #lastBlock(): Promise<number> {
    return Number(await this.#anvil.request('eth_blockNumber'));
  }

  /** A claim costs gas, and a new wallet has no other source of coins. */
  async #fund(address: Address): Promise<void> {
    if (Number(await this.#anvil.request('eth_getBalance', [address, 'latest'])) === 0) {
      await this.#anvil.request('anvil_setBalance', [address, `0x${(10n ** 18n).toString(16)}`]);
    }
  }
}
