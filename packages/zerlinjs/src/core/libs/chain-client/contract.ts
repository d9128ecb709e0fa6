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
import { inItsOwnWords } from './node-error.ts';

type Methods = Record<string, (...values: unknown[]) => ReadMethod<unknown>>;

/** A contract as its document describes it: every function can be read, and encoded for whoever sends it. */
export function createContract(web3: ChainClient, abi: Abi, address: string): Contract<Methods> {
  const functions = abi.filter((entry) => entry.type === 'function');
  return {
    options: { address },
    methods: Object.fromEntries(
      functions.map(({ name }) => [
        name,
        (...values) => createMethod(web3, address, pickForm(functions, name, values.length), values),
      ]),
    ),
    getPastEvents: (eventName, parameters = {}) => getPastEvents(web3, abi, address, eventName, parameters),
  };
}

/** A function may have several forms: the number of arguments tells which is meant. */
function pickForm(functions: readonly AbiFunction[], name: string, count: number): AbiFunction {
  const form = functions.find((entry) => entry.name === name && entry.inputs.length === count);
  if (!form) throw new Error(`${name} does not take ${count} arguments`);
  return form;
}

function createMethod(web3: ChainClient, address: string, form: AbiFunction, values: unknown[]): ReadMethod<unknown> {
  const encodeABI = () =>
    encodeFunctionData({ abi: [form], args: values.map((value, position) => toAbi(value, form.inputs[position]!)) });
  // The address file may write addresses without their checksum, or with a wrong one.
  const to = address.toLowerCase() as Address;

  return {
    arguments: values,
    abi: { ...form, signature: toFunctionSelector(form) } as ContractMethod['abi'],
    contractAddress: address,
    encodeABI,

    async call({ from, gasLimit, gas = gasLimit, gasPrice, value }: TransactionOptions = {}) {
      const amounts = { gas: toAmount(gas), gasPrice: toAmount(gasPrice), value: toAmount(value) };
      const { data = '0x' } = await inItsOwnWords(
        node.call(web3.client, { account: from as Address, to, data: encodeABI(), ...amounts }),
      );
      const result: unknown = decodeFunctionResult({ abi: [form], data });
      return form.outputs.length > 1 ? namedValues(result as unknown[], form.outputs) : fromAbi(result);
    },
  };
}

const toAmount = (amount?: number | string): bigint | undefined => (amount === undefined ? undefined : BigInt(amount));

async function getPastEvents(
  web3: ChainClient,
  abi: Abi,
  address: string,
  eventName: string,
  { filter = {}, fromBlock = 0, toBlock = 'latest' }: PastEventParameters,
): Promise<ChainEvent[]> {
  const event = abi.find((entry): entry is AbiEvent => entry.type === 'event' && entry.name === eventName);
  if (!event) throw new Error(`The contract has no event ${eventName}`);

  const wanted = event.inputs.filter(({ name }) => name && name in filter);
  const logs = await inItsOwnWords(
    node.getLogs(web3.client, {
      address: address.toLowerCase() as Address,
      event,
      args: Object.fromEntries(wanted.map((input) => [input.name!, toAbi(filter[input.name!], input)])),
      fromBlock: BigInt(fromBlock),
      toBlock: toBlock === 'latest' ? toBlock : BigInt(toBlock),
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
}
