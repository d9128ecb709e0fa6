import {
  decodeFunctionResult,
  encodeFunctionData,
  toFunctionSelector,
  type Abi,
  type AbiEvent,
  type AbiFunction,
  type Address,
} from 'viem';
import * as node from 'viem/actions';
import type { ChainEvent, PastEventParameters } from '../../../models/chain-events.ts';
import type { Contract, ContractMethod, ReadMethod, TransactionOptions } from '../../../models/contracts.ts';
import { fromAbi, namedValues, toAbi } from './abi-values.ts';
import type { ChainClient } from './chain-client.ts';
import { NodeError, unwrapRpcError } from './node-error.ts';

/** A contract's function on a node, which reads it as of its latest block by default. */
export interface NodeMethod extends ReadMethod<unknown> {
  call(transaction?: TransactionOptions, block?: number): Promise<unknown>;
}

type Methods = Record<string, (...values: unknown[]) => NodeMethod>;

/** Builds a contract from its ABI. Each function offers `call` and `encodeABI`; `ZerlinContract` adds `send`. */
export function createContract(web3: ChainClient, abi: Abi, address: string): Contract<Methods> {
  const functions = abi.filter((entry) => entry.type === 'function');
  return {
    options: { address },
    methods: Object.fromEntries(
      functions.map(({ name }) => [
        name,
        (...values) => createMethod(web3, address, pickOverload(functions, name, values.length), values),
      ]),
    ),
    getPastEvents: (eventName, parameters = {}) => getPastEvents(web3, abi, address, eventName, parameters),
  };
}

/** Overloads are told apart by their number of arguments. */
function pickOverload(functions: readonly AbiFunction[], name: string, count: number): AbiFunction {
  const overload = functions.find((entry) => entry.name === name && entry.inputs.length === count);
  if (!overload) throw new Error(`${name} does not take ${count} arguments`);
  return overload;
}

function createMethod(web3: ChainClient, address: string, overload: AbiFunction, values: unknown[]): NodeMethod {
  const encodeABI = () =>
    encodeFunctionData({
      abi: [overload],
      args: values.map((value, position) => toAbi(value, overload.inputs[position]!)),
    });
  // The address file may write addresses without their checksum, or with a wrong one.
  const to = address.toLowerCase() as Address;

  return {
    arguments: values,
    abi: { ...overload, signature: toFunctionSelector(overload) } as ContractMethod['abi'],
    contractAddress: address,
    encodeABI,

    async call({ from, gasLimit, gas = gasLimit, gasPrice, value }: TransactionOptions = {}, block) {
      const amounts = { gas: toAmount(gas), gasPrice: toAmount(gasPrice), value: toAmount(value) };
      const blockNumber = toAmount(block);
      const { data = '0x' } = await unwrapRpcError(
        node.call(web3.client, { account: from as Address, to, data: encodeABI(), ...amounts, blockNumber }),
      );
      const result: unknown = decodeFunctionResult({ abi: [overload], data });
      return overload.outputs.length > 1 ? namedValues(result as unknown[], overload.outputs) : fromAbi(result);
    },
  };
}

const toAmount = (amount?: number | string): bigint | undefined => (amount === undefined ? undefined : BigInt(amount));

async function getPastEvents(
  web3: ChainClient,
  abi: Abi,
  address: string,
  eventName: string,
  { filter = {}, fromBlock = 0, toBlock = 'latest', until }: PastEventParameters,
): Promise<ChainEvent[]> {
  const event = abi.find((entry): entry is AbiEvent => entry.type === 'event' && entry.name === eventName);
  if (!event) throw new Error(`The contract has no event ${eventName}`);

  const wanted = event.inputs.filter(({ name }) => name && name in filter);
  const search = async (first: number, last: number | 'latest'): Promise<ChainEvent[]> => {
    const logs = await unwrapRpcError(
      node.getLogs(web3.client, {
        address: address.toLowerCase() as Address,
        event,
        args: Object.fromEntries(wanted.map((input) => [input.name!, toAbi(filter[input.name!], input)])),
        fromBlock: BigInt(first),
        toBlock: last === 'latest' ? last : BigInt(last),
        strict: true,
      }),
    );
    return logs.map((log) => ({
      event: eventName,
      id: `${log.transactionHash}-${log.logIndex}`,
      returnValues: Object.fromEntries(Object.entries(log.args).map(([name, value]) => [name, fromAbi(value)])),
      blockNumber: Number(log.blockNumber),
      transactionHash: log.transactionHash,
    }));
  };
  return toBlock === 'latest' ? search(fromBlock, toBlock) : searchInParts(search, fromBlock, toBlock, until);
}

/** Blocks. A node that refuses to search so few has another reason. */
const shortestSearch = 500;

/**
 * Many nodes search only some thousand blocks at once. Each says so in other words, so any refusal halves the part. The
 * latest part comes first.
 */
async function searchInParts(
  search: (first: number, last: number) => Promise<ChainEvent[]>,
  from: number,
  to: number,
  until: PastEventParameters['until'] = () => false,
): Promise<ChainEvent[]> {
  const found: ChainEvent[] = [];
  let [last, length] = [to, to - from + 1];
  do {
    try {
      found.unshift(...(await search(Math.max(from, last - length + 1), last)));
      last -= length;
    } catch (error) {
      if (!(error instanceof NodeError) || length <= shortestSearch) throw error;
      length = Math.ceil(length / 2);
    }
  } while (last >= from && !found.some(until));
  return found;
}
