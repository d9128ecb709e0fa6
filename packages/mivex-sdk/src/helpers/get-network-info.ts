import { deployment } from '@zerlin/deployment';
import * as v from 'valibot';
import { HttpService } from '../network/http-service.ts';

const Chains = v.array(v.looseObject({ chainId: v.number() }));
const ChainInfo = v.looseObject({
  chainId: v.number(),
  name: v.string(),
  rpc: v.array(v.string()),
  nativeCurrency: v.object({ name: v.string(), symbol: v.string(), decimals: v.number() }),
  explorers: v.optional(v.array(v.looseObject({ url: v.string() })), []),
});
export type ChainInfo = v.InferOutput<typeof ChainInfo>;

/** The chain's record in the public registry. The id may be text, decimal or "0x…". */
export async function getNetworkInfo(chainId: string | number): Promise<ChainInfo> {
  const wanted = parseInt(String(chainId)); // without a radix it also reads "0x…"
  // From the cache: a room may have a thousand checks, which all need the list.
  const chains = v.parse(Chains, await new HttpService().fetchWithCache(deployment.rooms.chainList, {}));
  const chain = chains.find((entry) => entry.chainId === wanted);
  if (!chain) throw new Error('Chain not found');
  return v.parse(ChainInfo, chain);
}
