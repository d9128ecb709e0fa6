import { createContract } from '@zerlin/zerlinjs/kit';
import { erc20ABI, erc721ABI } from '../data/abi.ts';
import { requiredDefined } from '../helpers/required.ts';
import { shorten } from '../helpers/shorten.ts';
import { web3Factory } from './web3-factory.ts';

export interface Metadata {
  name?: string;
  symbol?: string;
  /** Of an ERC-20 token only. */
  decimals?: string;
}

interface MetadataRequest {
  chainId: string;
  /** The token's contract. */
  address: string;
  /** Stands in for what the contract does not answer. */
  default?: Metadata;
}

export const getNameAdSymbolAndDecimalsERC20 = (request: MetadataRequest): Promise<Metadata> =>
  readMetadata(request, erc20ABI, ['symbol', 'decimals', 'name']);

export const getNameAndSymbolERC721 = (request: MetadataRequest): Promise<Metadata> =>
  readMetadata(request, erc721ABI, ['symbol', 'name']);

/** What a contract or a description says of a token. Anybody could write either, and the verdict on each caller has it. */
export function toLabel(text: string | undefined): string | undefined {
  if (typeof text === 'string') return shorten(text);
  return typeof text === 'object' ? undefined : text; // a number will do, but a list can be as long as a text
}

async function readMetadata(
  { chainId, address, default: substitutes }: MetadataRequest,
  abi: typeof erc20ABI | typeof erc721ABI,
  members: readonly (keyof Metadata)[],
): Promise<Metadata> {
  requiredDefined(chainId, 'chainId must be defined');
  requiredDefined(address, 'contract address must be defined');
  const { methods } = createContract(await web3Factory(chainId), abi, shorten(address));
  const ask = (member: keyof Metadata) => methods[member]!().call() as Promise<string>;
  const read = async (member: keyof Metadata) => [
    member,
    toLabel(await ask(member).catch(() => substitutes?.[member])),
  ];
  return Object.fromEntries(await Promise.all(members.map(read))) as Metadata;
}
