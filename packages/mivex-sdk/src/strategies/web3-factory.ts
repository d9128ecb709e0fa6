import { deployment } from '@zerlin/deployment';
import { ChainClient } from '@zerlin/zerlinjs/kit';
import { getNetworkInfo } from '../helpers/get-network-info.ts';
import { required, requiredType } from '../helpers/required.ts';

/** In characters. Anybody can write a URL into a rule, and reading megabytes takes a server long for each visitor. */
const longestUrl = 2000;

/** A client for the node at a URL, or for one of the chain with this id. */
export async function web3Factory(chainIdOrUrl: string): Promise<ChainClient> {
  const url = await findNode(chainIdOrUrl);
  if (!url.startsWith('ws:')) return new ChainClient(url);
  const { fetchBySocket } = await import('../network/fetch-by-socket.ts');
  return new ChainClient(url, { fetchFn: fetchBySocket });
}

async function findNode(chainIdOrUrl: string): Promise<string> {
  requiredType(chainIdOrUrl, 'string', 'chainId should be a string');
  required(chainIdOrUrl.length <= longestUrl, 'chainId is too long');
  if (/^(https?|ws):\/\//.test(chainIdOrUrl)) return chainIdOrUrl;
  const { checkNodes } = deployment.roomChains;
  if (Object.hasOwn(checkNodes, chainIdOrUrl)) return checkNodes[chainIdOrUrl]!;

  const { rpc } = await getNetworkInfo(chainIdOrUrl);
  // "$" marks a place for the caller's key.
  const url = rpc.find((each) => each.startsWith('http') && !each.includes('$'));
  required(url !== undefined, `There is no public node of chain ${chainIdOrUrl}`);
  return url;
}
