import type { ChainClient } from './chain-client.ts';

/**
 * The node's latest block, for a question about what has happened in the block `since`. Rejects if the node has not got
 * that far. Behind the same URL there can be several nodes, so ask the question as of the block that you get.
 */
export async function blockSince(web3: Pick<ChainClient, 'getBlockNumber'>, since: number): Promise<number> {
  const block = await web3.getBlockNumber();
  if (block < since) throw new Error(`The node has not got to block ${since}`);
  return block;
}
