import {
  createClient,
  custom,
  encodeFunctionData,
  numberToHex,
  parseEther,
  parseTransaction,
  type Address,
  type Hash,
  type Hex,
  type TransactionReceipt,
} from 'viem';
import { privateKeyToAddress } from 'viem/accounts';
import { getBalance, getTransactionReceipt, readContract, simulateContract } from 'viem/actions';
import type { Service } from '../server.ts';
import { deployOnce, type DeployedContract, type PlainContract } from './deploy.ts';
import type { RecordingAnvil } from './recording-times.ts';
import type { Send } from './transactions.ts';

/** The same gas limit as the wallet's. */
export const gasLimit = 400_000n;

const usualFundingTime = 500;

export interface ChainParts<Key extends string = never> {
  chainId: number;
  /** In wei. The node refuses whoever offers less; by default it takes any price. */
  gasPrice?: bigint;
  /** The URL of `front`, the JSON-RPC proxy before the node. */
  nodeUrl: string;
  front: Service;
  anvil: RecordingAnvil;
  sendTransaction: Send;
  contracts: Record<Key, DeployedContract>;
}

/** An EVM chain. `Key` names the contracts that it has from the start. */
export class PlainChain<Key extends string = never> {
  readonly chainId: number;
  readonly nodeUrl: string;
  /** The node's request log and faults: `front.fail('eth_sendRawTransaction', new Error('OldNonce'), 1)`. */
  readonly front: Service;

  /** Gives an empty account one coin once it has asked for a nonce, as the maker's gateway does. */
  fundsNewcomers = true;
  /** In ms: the coin comes some blocks later. With 0 it is there before the answer, as if the wallet were not new. */
  fundingTime = usualFundingTime;
  /** Added to the reported block number, because really mining tens of thousands of blocks takes minutes. */
  blocksAhead = 0;

  protected readonly anvil: RecordingAnvil;
  protected readonly sendTransaction: Send;
  protected readonly contracts: Record<Key, DeployedContract>;
  protected readonly client;
  readonly #gasPrice?: bigint;
  readonly #plainContracts = new Map<string, Promise<DeployedContract>>();

  constructor(parts: ChainParts<Key>) {
    this.chainId = parts.chainId;
    this.nodeUrl = parts.nodeUrl;
    this.front = parts.front;
    this.anvil = parts.anvil;
    this.sendTransaction = parts.sendTransaction;
    this.contracts = parts.contracts;
    this.#gasPrice = parts.gasPrice;
    this.client = createClient({
      cacheTime: 0,
      transport: custom(
        { request: ({ method, params }) => this.answer(method, params as unknown[]) },
        { retryCount: 0 },
      ),
    });
  }

  balanceOf(address: Address): Promise<bigint> {
    return getBalance(this.client, { address });
  }

  /** Gives an account without coins its first one, unless `fundsNewcomers` is off. */
  async fund(address?: Address): Promise<void> {
    if (this.fundsNewcomers && address && (await this.balanceOf(address)) === 0n) {
      await this.anvil.request('anvil_setBalance', [address, numberToHex(parseEther('1'))]);
    }
  }

  /** Fails for a transaction that is not mined on this chain. */
  receiptOf(hash: Hash): Promise<TransactionReceipt> {
    return getTransactionReceipt(this.client, { hash });
  }

  /**
   * A contract that is not part of the protocol, deployed at its first use.
   *
   *     const coins = await chain.deployed('PlainErc20', 'Alphabet', 'ABC', 18);
   *     await chain.send(anyKey, coins, 'mint', [owner, 10n]);
   */
  deployed(...plain: PlainContract): Promise<DeployedContract> {
    const key = plain.join(' ');
    const contract = this.#plainContracts.get(key) ?? deployOnce(this.anvil, this.sendTransaction, plain);
    this.#plainContracts.set(key, contract);
    return contract;
  }

  read(contract: Key | DeployedContract, name: string, args: readonly unknown[] = []): Promise<unknown> {
    const { address, abi } = this.#find(contract);
    return readContract(this.client, { address, abi, functionName: name, args });
  }

  /** Sends a transaction and waits until it is mined; throws the contract's revert reason. */
  async send(
    privateKey: Hex,
    contract: Key | DeployedContract,
    name: string,
    args: readonly unknown[] = [],
  ): Promise<TransactionReceipt> {
    const { address, abi } = this.#find(contract);
    const call = { abi, functionName: name, args };
    await simulateContract(this.client, { ...call, address, account: privateKeyToAddress(privateKey), gas: gasLimit });
    return this.sendTransaction(privateKey, { to: address, data: encodeFunctionData(call), gas: gasLimit });
  }

  async mine(blocks = 1): Promise<void> {
    await this.anvil.request('anvil_mine', [blocks]);
  }

  /** Switches automining. While it is off, transactions stay pending until `mine`. */
  async mineEachTransaction(on: boolean): Promise<void> {
    await this.anvil.request('evm_setAutomine', [on]);
  }

  /** Mines a block with this timestamp; the chain's clock continues from there. */
  async setTime(seconds: number): Promise<void> {
    await this.anvil.request('evm_setNextBlockTimestamp', [seconds]);
    await this.mine();
  }

  async snapshot(): Promise<string> {
    return (await this.anvil.request('evm_snapshot')) as string;
  }

  /** Reverts the chain to a snapshot. Each snapshot works only once. */
  async goBack(snapshot: string): Promise<void> {
    this.#plainContracts.clear();
    if (!(await this.anvil.request('evm_revert', [snapshot]))) throw new Error(`There is no snapshot ${snapshot}`);
  }

  /** Resets the faults and settings that a test changed, and mines pending transactions. */
  async calm(): Promise<void> {
    this.front.calm();
    this.fundsNewcomers = true;
    this.fundingTime = usualFundingTime;
    this.blocksAhead = 0;
    await this.mineEachTransaction(true);
  }

  /** Handles a JSON-RPC call: applies `fundsNewcomers`, `blocksAhead` and the gas price, and forwards the rest to anvil. */
  async answer(method: string, params: readonly unknown[]): Promise<unknown> {
    switch (method) {
      case 'eth_getTransactionCount': {
        const fund = () => this.fund(params[0] as Address);
        if (!this.fundingTime) await fund();
        else setTimeout(() => void fund().catch(() => undefined), this.fundingTime); // the chain may have stopped by then
        break;
      }
      case 'eth_gasPrice':
      case 'eth_maxPriorityFeePerGas':
        if (this.#gasPrice) return numberToHex(this.#gasPrice);
        break;
      case 'eth_sendRawTransaction': {
        const { gasPrice, maxPriorityFeePerGas = gasPrice } = parseTransaction(params[0] as Hex);
        if ((maxPriorityFeePerGas ?? 0n) < (this.#gasPrice ?? 0n)) throw new Error('transaction underpriced');
        break;
      }
      case 'eth_estimateGas':
      case 'eth_fillTransaction':
        await this.fund((params[0] as { from?: Address }).from);
        break;
      case 'eth_blockNumber':
        return `0x${((await this.#lastBlock()) + this.blocksAhead).toString(16)}`;
      case 'eth_getLogs': {
        // anvil rejects a `fromBlock` after its last block, which `blocksAhead` can cause.
        const { fromBlock } = params[0] as { fromBlock?: string };
        if (Number(fromBlock) > (await this.#lastBlock())) return [];
      }
    }
    return this.anvil.request(method, params);
  }

  #find(contract: Key | DeployedContract): DeployedContract {
    return typeof contract === 'string' ? this.contracts[contract] : contract;
  }

  async #lastBlock(): Promise<number> {
    return Number(await this.anvil.request('eth_blockNumber'));
  }
}
