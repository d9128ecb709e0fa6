import { ChainClient, isRecord } from '@zerlin/zerlinjs/kit';
import { isHex, numberToHex, size, type Address, type Hex } from 'viem';
import { addressPattern, checksumAddress } from '../../../core/helpers/checksum-address';
import { getProviderOfChain } from './chain-utils';

/** A dApp's transaction, as the wallet shows and signs it. Amounts are in wei. */
export interface DappTransaction {
  from?: Address;
  /** Absent when the transaction creates a contract. */
  to?: Address;
  data?: Hex;
  value: bigint;
  gas?: bigint;
  gasPrice?: bigint;
  maxFeePerGas?: bigint;
  maxPriorityFeePerGas?: bigint;
  nonce?: number;
  chainId?: number;
}

/** What the wallet can't sign: signing the rest would make another transaction than the dApp asked for. */
const unsupported = ['blobs', 'blobVersionedHashes', 'maxFeePerBlobGas', 'sidecars', 'authorizationList', 'accessList'];

/**
 * Reads a dApp's record: amounts in hex or decimal, `gas` or `gasLimit`, `data` or `input`, and empty text for what is
 * absent. Throws for what can't be read or signed as it stands, and for another chain than that of the request.
 */
export function readTransaction(given: unknown, chainId?: number): DappTransaction {
  if (!isRecord(given)) throw new Error('This is no transaction');
  const record = Object.fromEntries(Object.entries(given).filter(([, value]) => !isAbsent(value)));

  const type = readAmount(record, 'type') ?? 0n;
  const lost = unsupported.find((name) => name in record && !isEmptyList(record[name]));
  if (type > 2n || lost) throw new Error(`Transactions with ${lost ?? `type ${type}`} are not supported`);

  const transaction: DappTransaction = {
    from: readAddress(record, 'from'),
    to: readAddress(record, 'to'),
    data: readData(record),
    value: readAmount(record, 'value') ?? 0n,
    gas: readAmount(record, 'gas') ?? readAmount(record, 'gasLimit'),
    gasPrice: readAmount(record, 'gasPrice'),
    maxFeePerGas: readAmount(record, 'maxFeePerGas'),
    maxPriorityFeePerGas: readAmount(record, 'maxPriorityFeePerGas'),
    nonce: readSmallNumber(record, 'nonce'),
    chainId: readSmallNumber(record, 'chainId') ?? chainId,
  };
  if (chainId !== undefined && transaction.chainId !== chainId) {
    throw new Error(`This transaction is for chain ${transaction.chainId}, not for ${chainId}`);
  }
  if (!transaction.to && !transaction.data) throw new Error('This transaction has neither a receiver nor data');
  if (transaction.gasPrice !== undefined && transaction.maxFeePerGas !== undefined) {
    throw new Error('This transaction has two prices');
  }
  return transaction;
}

/** The transaction as JSON-RPC writes it: hex amounts, and only the members that it has. */
export function writeTransaction(transaction: DappTransaction): Record<string, string> {
  const members = Object.entries(transaction).filter(([, value]) => value !== undefined);
  return Object.fromEntries(
    members.map(([name, value]) => [name, typeof value === 'string' ? value : numberToHex(value as bigint | number)]),
  );
}

/** A user waits for the estimate. */
const timeLimit = 6_000;

/** The gas that the transaction needs now; undefined when the node refuses or doesn't answer. */
export async function estimateGas(chainId: number, transaction: DappTransaction): Promise<bigint | undefined> {
  const url = await getProviderOfChain(chainId);
  if (!url) return undefined;
  return askForGas(new ChainClient(url, { timeLimit }), transaction).catch(() => undefined);
}

/** Rejects with the node's reason when the transaction would fail. */
export async function askForGas(node: ChainClient, transaction: DappTransaction): Promise<bigint> {
  const { from, to, data, value } = transaction; // a price would demand that the account can pay for any limit
  const { result, error } = await node.request({
    method: 'eth_estimateGas',
    params: [writeTransaction({ from, to, data, value })],
  });
  if (error) throw new Error(error.message);
  return BigInt(result as string);
}

type Members = Readonly<Record<string, unknown>>;

const isAbsent = (value: unknown): boolean => value === undefined || value === null || value === '' || value === '0x';
const isEmptyList = (value: unknown): boolean => Array.isArray(value) && value.length === 0;

function readAmount(record: Members, name: string): bigint | undefined {
  const value = record[name];
  if (value === undefined) return undefined;
  const isAmount =
    typeof value === 'number'
      ? Number.isInteger(value) && value >= 0
      : typeof value === 'string' && /^(0x[0-9a-f]{1,64}|\d{1,77})$/i.test(value);
  if (!isAmount) throw new Error(`The transaction's ${name} is no amount`);
  return BigInt(value as number | string);
}

function readSmallNumber(record: Members, name: string): number | undefined {
  const amount = readAmount(record, name);
  if (amount === undefined) return undefined;
  if (amount > Number.MAX_SAFE_INTEGER) throw new Error(`The transaction's ${name} is too large`);
  return Number(amount);
}

/** Letters of both cases are a checksum, which must hold. */
function readAddress(record: Members, name: string): Address | undefined {
  const value = record[name];
  if (value === undefined) return undefined;
  if (typeof value === 'string' && addressPattern.test(value)) {
    const address = checksumAddress(value) as Address;
    const hasChecksum = /[a-f]/.test(value.slice(2)) && /[A-F]/.test(value.slice(2));
    if (!hasChecksum || address === value) return address;
  }
  throw new Error(`The transaction's ${name} is no address`);
}

function readData({ data, input = data }: Members): Hex | undefined {
  if (data !== undefined && data !== input) throw new Error('The transaction has two kinds of data');
  if (input === undefined) return undefined;
  if (!isHex(input) || input.length % 2) throw new Error("The transaction's data is no hex text");
  return size(input) ? input : undefined;
}
