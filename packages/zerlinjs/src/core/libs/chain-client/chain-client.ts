import {
  createClient,
  http,
  keccak256,
  TransactionNotFoundError,
  TransactionReceiptNotFoundError,
  type Address,
  type Client,
  type Hash,
  type Hex,
  type HttpTransport,
} from 'viem';
import * as node from 'viem/actions';
import { getHttpRpcClient, type HttpRpcClient } from 'viem/utils';
import type { ContractMethod } from '../../../models/contracts.ts';
import type { TransactionReceipt } from '../../../models/send-result.ts';
import { fetchWithinLimit } from './fetch-within-limit.ts';
import { NodeError, unwrapRpcError } from './node-error.ts';
import { readReceipt } from './receipt.ts';
import { gweiToWei } from './units.ts';

/** How an address file may list them. */
interface Header {
  name: string;
  value: string;
}

export interface ChainClientOptions {
  headers?: HeadersInit | readonly Header[];
  /** Request timeout in milliseconds. */
  timeLimit?: number;
  /** Carries the requests in place of `fetch`. */
  fetchFn?: typeof fetch;
  /** Accounts whose keys this client holds. */
  accounts?: readonly { address: string; privateKey: string }[];
}

export interface NodeReply {
  jsonrpc: string;
  id: number;
  result?: unknown;
  error?: { code: number; message: string; data?: unknown };
}

/**
 * Calls within `wait` milliseconds go out as one request, of up to `batchSize` bytes. Nodes limit the code that carries
 * them to 49,152 bytes.
 */
const batches = { deployless: true, wait: 50, batchSize: 4000 };

/**
 * Thirty pairs of calls with one argument, which have 36 bytes each: so no pair is parted. Nodes limit the answer to
 * 24,576 bytes, and a contract gives a reason with each refusal.
 */
const pairs = { ...batches, batchSize: 30 * 2 * 36 };

/**
 * JSON-RPC client for a network's node. Amounts are decimal strings in wei, block numbers and times are
 * numbers, errors carry the node's own message. No caching. Only what exceeds the node's limit of requests is repeated.
 */
export class ChainClient {
  /** The node's URL. */
  readonly url: string;
  readonly accounts: NonNullable<ChainClientOptions['accounts']>;
  /** The underlying viem client. */
  readonly client: Client<HttpTransport>;
  private readonly batching: Client<HttpTransport>;
  private readonly pairing: Client<HttpTransport>;
  private readonly rpc: HttpRpcClient;

  constructor(url: string, { headers, timeLimit = 30_000, fetchFn, accounts = [] }: ChainClientOptions = {}) {
    const fetchOptions = { headers: toHeaders(headers) };
    const options = { timeout: timeLimit, fetchFn: fetchWithinLimit(fetchFn), fetchOptions };
    this.url = url;
    this.accounts = accounts;
    // No answer of a node may send the reader on to another server.
    const common = { transport: http(url, { ...options, retryCount: 0 }), ccipRead: false } as const;
    this.client = createClient({ ...common, cacheTime: 0 });
    this.batching = createClient({ ...common, batch: { multicall: batches } });
    this.pairing = createClient({ ...common, batch: { multicall: pairs } });
    this.rpc = getHttpRpcClient(url, options);
  }

  /** Sends a raw JSON-RPC request and resolves with the whole reply, even if that holds an error. */
  readonly request = async (request: { method: string; params?: unknown; id?: number }): Promise<NodeReply> =>
    (await unwrapRpcError(this.rpc.request({ body: request }))) as NodeReply;

  /**
   * Reads a function that gives one value of 32 bytes, without decoding it. Calls of the same moment go out as one
   * request, so the contract doesn't learn who calls it.
   */
  readonly callTogether = async (question: ContractMethod): Promise<string | undefined> =>
    (await unwrapRpcError(node.call(this.batching, rawCall(question)))).data;

  /**
   * As `callTogether`, for two questions with one argument each. One node answers both: behind the same URL, another can
   * be some blocks behind. With a `block`, each is asked alone, as of that block.
   */
  readonly callPair = (questions: readonly ContractMethod[], block?: number): Promise<string | undefined>[] =>
    questions.map(async (question) => {
      const call = rawCall(question);
      if (block !== undefined)
        return (await unwrapRpcError(node.call(this.client, { ...call, blockNumber: BigInt(block) }))).data;
      return (await unwrapRpcError(node.call(this.pairing, call)).catch(throwRefusedBatch)).data;
    });

  readonly gweiToWei = gweiToWei;

  readonly getChainId = (): Promise<number> => unwrapRpcError(node.getChainId(this.client));

  readonly getGasPrice = async (): Promise<string> => String(await unwrapRpcError(node.getGasPrice(this.client)));

  readonly getBalance = async (address: string): Promise<string> =>
    String(await unwrapRpcError(node.getBalance(this.client, { address: address as Address })));

  /** The address's next nonce; 'pending' also counts transactions that are not mined yet. */
  readonly getTransactionCount = (address: string, blockTag: 'latest' | 'pending' = 'latest'): Promise<number> =>
    unwrapRpcError(node.getTransactionCount(this.client, { address: address as Address, blockTag }));

  readonly getBlockNumber = async (): Promise<number> => Number(await unwrapRpcError(node.getBlockNumber(this.client)));

  /** `timestamp` is in seconds. */
  readonly getBlock = async (blockNumber: number): Promise<{ number: number; timestamp: number }> => {
    const block = await unwrapRpcError(node.getBlock(this.client, { blockNumber: BigInt(blockNumber) }));
    return { number: blockNumber, timestamp: Number(block.timestamp) };
  };

  /** Null when the node knows no such transaction. */
  readonly getTransaction = async (hash: string): Promise<{ hash: string; from: string; to: string | null } | null> => {
    const found = await orNull(TransactionNotFoundError, node.getTransaction(this.client, { hash: hash as Hash }));
    if (found && !isSameHash(found.hash, hash)) throw new Error('The node answered with another transaction');
    return found && { hash, from: found.from, to: found.to };
  };

  /** Null while the transaction is not mined, and when the node answers with another transaction's receipt. */
  readonly getTransactionReceipt = async (hash: string): Promise<TransactionReceipt | null> => {
    const asked = node.getTransactionReceipt(this.client, { hash: hash as Hash });
    const receipt = await orNull(TransactionReceiptNotFoundError, asked);
    return receipt && isSameHash(receipt.transactionHash, hash) ? readReceipt(receipt) : null;
  };

  /** Resolves with the transaction's hash once the node has accepted it. */
  readonly sendRawTransaction = async (rawTransaction: string): Promise<string> => {
    await unwrapRpcError(node.sendRawTransaction(this.client, { serializedTransaction: rawTransaction as Hex }));
    // Not the node's answer: that could be the hash of another transaction, with a good receipt.
    return keccak256(rawTransaction as Hex);
  };

  /** Accounts whose keys the node holds. */
  readonly getAccounts = (): Promise<string[]> => unwrapRpcError(node.getAddresses(this.client));

  /** Has the node sign and send, with a key that it holds. */
  readonly sendTransaction = (transaction: object): Promise<string> =>
    unwrapRpcError(this.client.request({ method: 'eth_sendTransaction', params: [transaction] }));

  /** Has the node sign a message, with a key that it holds. */
  readonly personalSign = (data: string, address: string): Promise<string> =>
    unwrapRpcError(this.client.request({ method: 'personal_sign', params: [data as Hex, address as Address] }));
}

function toHeaders(headers: ChainClientOptions['headers']): HeadersInit | undefined {
  if (!Array.isArray(headers)) return headers as HeadersInit;
  const pairOf = (header: Header | [string, string]): [string, string] =>
    'name' in header ? [header.name, header.value] : header;
  return headers.map(pairOf);
}

const rawCall = ({ contractAddress, encodeABI }: ContractMethod) => ({
  to: contractAddress.toLowerCase() as Address,
  data: encodeABI() as Hex,
});

/** Only the node's own refusal has a code. It is of the whole batch, and says nothing about any of its certificates. */
function throwRefusedBatch(error: unknown): never {
  if (!(error instanceof NodeError) || error.code === undefined) throw error;
  throw new Error(`The batch was refused: ${error.message}`, { cause: error });
}

const isSameHash = (left: string | undefined, right: string): boolean => left?.toLowerCase() === right.toLowerCase();

/**
 * Turns viem's not-found error into null. So it does with that of a new node which is still indexing: it lacks only old
 * transactions, and the wallet asks for new ones.
 */
const orNull = <Found>(
  missing: typeof TransactionNotFoundError | typeof TransactionReceiptNotFoundError,
  answer: Promise<Found>,
): Promise<Found | null> =>
  unwrapRpcError(
    answer.catch((error: unknown) => {
      if (error instanceof missing || /transaction indexing is in progress/.test(String(error))) return null;
      throw error;
    }),
  );
