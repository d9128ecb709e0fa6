import { ChainClient, isRecord } from '@zerlin/zerlinjs/kit';
import { defer, lastValueFrom, retry, timer } from 'rxjs';
import { isHash, isHex, numberToHex, parseGwei, type AccessList, type Address, type Hex } from 'viem';
import { getBlock } from 'viem/actions';
import { addressPattern, checksumAddress } from '../../../core/helpers/checksum-address';
import { getProviderOfChain, openNode } from './chain-utils';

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
  /** The storage that it will use, which makes it a little cheaper. */
  accessList?: AccessList;
  nonce?: number;
  chainId?: number;
}

/** Members that the wallet can't sign. To leave them out would make it another transaction than the dApp asked for. */
const unsupported = ['blobs', 'blobVersionedHashes', 'maxFeePerBlobGas', 'sidecars', 'authorizationList'];

/**
 * Reads a dApp's record: amounts in hex or decimal, `gas` or `gasLimit`, `data` or `input`, and empty text for what is
 * absent. Throws for what can't be read or signed as it stands, and for a transaction of another chain than the
 * request's, `chainId`.
 */
export function readTransaction(given: unknown, chainId?: number): DappTransaction {
  if (!isRecord(given)) throw new Error('This is no transaction');
  const record = Object.fromEntries(Object.entries(given).filter(([, value]) => !isAbsent(value)));

  const type = readAmount(record, 'type') ?? 0n;
  const lost = unsupported.find((name) => name in record);
  if (type > 2n || lost) throw new Error(`Transactions with ${lost ?? `type ${type}`} are not supported`);

  const gasPrice = readAmount(record, 'gasPrice');
  const maxFeePerGas = readAmount(record, 'maxFeePerGas');
  const tip = readAmount(record, 'maxPriorityFeePerGas');
  if (gasPrice !== undefined && maxFeePerGas !== undefined) throw new Error('The transaction has two prices');

  const transaction: DappTransaction = {
    from: readAddress(record, 'from'),
    to: readAddress(record, 'to'),
    data: readData(record),
    value: readAmount(record, 'value') ?? 0n,
    gas: readAmount(record, 'gas') || readAmount(record, 'gasLimit') || undefined,
    gasPrice,
    maxFeePerGas,
    maxPriorityFeePerGas: maxFeePerGas === undefined ? undefined : tip, // a tip alone is no price
    accessList: readAccessList(record),
    nonce: readSmallNumber(record, 'nonce'),
    chainId: readSmallNumber(record, 'chainId') ?? chainId,
  };
  if (chainId !== undefined && transaction.chainId !== chainId) {
    throw new Error(`The transaction is for chain ${transaction.chainId}, not for ${chainId}`);
  }
  if (!transaction.to && !transaction.data) throw new Error('The transaction has neither a receiver nor data');
  return transaction;
}

/** In gas. An entry saves 100, and more in nested calls: each passes on only 63/64 of the gas that is left. */
const savedByEntry = 400n;

/**
 * Reads a transaction of WalletConnect 1, which is signed at the wallet's own price and without an access list. The app's
 * gas limit may count on what the list would have saved.
 */
export function readPlainTransaction(given: unknown, chainId?: number): DappTransaction {
  if (!isRecord(given)) throw new Error('This is no transaction');
  const { gasPrice, maxFeePerGas, maxPriorityFeePerGas, accessList, ...rest } = given;
  const { gas, ...transaction } = readTransaction(rest, chainId);
  const entries = listOf(accessList).flatMap((entry) => [entry, ...listOf(isRecord(entry) && entry['storageKeys'])]);
  return { ...transaction, gas: gas && gas + savedByEntry * BigInt(entries.length) };
}

const listOf = (given: unknown): unknown[] => (Array.isArray(given) ? given : []);

/** The transaction as JSON-RPC writes it: amounts in hex, and only the members that it has. */
export function writeTransaction(transaction: DappTransaction): Record<string, unknown> {
  const members = Object.entries(transaction) as [string, string | number | bigint | AccessList | undefined][];
  return Object.fromEntries(
    members.flatMap(([name, value]) =>
      value === undefined
        ? []
        : [[name, typeof value === 'number' || typeof value === 'bigint' ? numberToHex(value) : value]],
    ),
  );
}

/** A gas station's price, exact to the ninth decimal. */
export function gweiToWei(gwei: unknown): bigint {
  if (typeof gwei !== 'number' || !(gwei >= 0)) throw new Error('This is no price');
  return parseGwei(gwei.toFixed(9));
}

/** In ms, for each estimate of the gas. */
const timeLimit = 6_000;
/** In ms. The transaction may need an earlier one that is on its way into a block, as a swap needs its approval. */
const patience = 12_000;
/** In ms. */
const baseFeeTimeLimit = 3_000;

/** What a plain payment of coins needs, whatever happens on the chain. */
const gasOfPayment = 21_000n;

/**
 * The gas that the transaction needs now, and half as much again, as others can change the chain until it is sent.
 * Rejects with the node's reason if that refuses it for a while.
 */
export async function estimateGas(chainId: number, transaction: DappTransaction): Promise<bigint> {
  const node = await openNode(chainId, timeLimit);
  const end = Date.now() + patience;
  const delay = (error: unknown) => {
    if (Date.now() >= end) throw error;
    return timer(2000);
  };
  const gas = await lastValueFrom(defer(() => askForGas(node, transaction)).pipe(retry({ delay })));
  return gas === gasOfPayment ? gas : (gas * 3n) / 2n;
}

async function askForGas(node: ChainClient, transaction: DappTransaction): Promise<bigint> {
  const { from, to, data, value, accessList } = transaction;
  // Leave out the gas price: with one, a node refuses unless the account could pay for all the gas of a block.
  const params = [writeTransaction({ from, to, data, value, accessList })];
  const { result, error } = await node.request({ method: 'eth_estimateGas', params });
  if (error) throw new Error(error.message);
  return BigInt(result as string);
}

/**
 * Whether the transaction names a price that the last block would have taken. One that no block takes could hold up all
 * later transactions of the wallet.
 */
export async function hasUsablePrice(chainId: number, { gasPrice, maxFeePerGas }: DappTransaction): Promise<boolean> {
  const price = maxFeePerGas ?? gasPrice;
  return price !== undefined && price >= (await readBaseFee(chainId));
}

/** 0 if the chain has none, or its node doesn't soon tell. */
async function readBaseFee(chainId: number): Promise<bigint> {
  const url = await getProviderOfChain(chainId);
  if (!url) return 0n;
  const { client } = new ChainClient(url, { timeLimit: baseFeeTimeLimit });
  const block = await getBlock(client).catch(() => undefined);
  return block?.baseFeePerGas ?? 0n;
}

type Members = Readonly<Record<string, unknown>>;

const isAbsent = (value: unknown): boolean =>
  value == null || value === '' || value === '0x' || (Array.isArray(value) && value.length === 0);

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

/** A receiver with letters in both cases has a checksum: a wrong one tells of a typing error. */
function readAddress(record: Members, name: 'from' | 'to'): Address | undefined {
  const value = record[name];
  if (value === undefined) return undefined;
  if (typeof value === 'string' && addressPattern.test(value)) {
    const address = checksumAddress(value) as Address;
    const digits = value.slice(2);
    const hasChecksum = digits !== digits.toLowerCase() && digits !== digits.toUpperCase();
    if (name === 'from' || !hasChecksum || address.endsWith(digits)) return address;
  }
  throw new Error(`The transaction's ${name} is no address`);
}

function readData({ data, input }: Members): Hex | undefined {
  const given = data ?? input;
  if (data !== undefined && input !== undefined && data !== input) throw new Error('The transaction has two data');
  if (given === undefined || (isHex(given) && given.length % 2 === 0)) return given;
  throw new Error("The transaction's data is no hex text");
}

function readAccessList({ accessList }: Members): AccessList | undefined {
  if (accessList === undefined) return undefined;
  const entries = Array.isArray(accessList) ? accessList : [undefined];
  return entries.map((entry: unknown) => {
    const { address, storageKeys } = isRecord(entry) ? entry : {};
    const isEntry = typeof address === 'string' && addressPattern.test(address) && Array.isArray(storageKeys);
    if (!isEntry || !storageKeys.every(isHash)) throw new Error("The transaction's access list can't be read");
    return { address: address as Address, storageKeys };
  });
}
