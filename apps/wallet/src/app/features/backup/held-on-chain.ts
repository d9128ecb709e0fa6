import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinWallet } from '@zerlin/zerlinjs';
import { partiesOnChain } from '@zerlin/zerlinjs/issuer';
import { ChainClient } from '@zerlin/zerlinjs/kit';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { parseEther } from 'viem';
import { CHAIN_TYPE_DETAILED, type ChainType } from '../../../config/chain-types';
import { environment } from '../../../environments/environment';
import { ZerlinService } from '../../core/account/zerlin.service';
import { LastCollection } from '../certificates/owned/last-collection';
import { keyOf } from '../certificates/reading/held-certificate';
import type { Holding } from './holding';

const { nodes } = environment.connectedApps;
type ChainId = keyof typeof nodes;

/** In wei: a balance up to this is left over from gas. Null where coins are free, or only pay for claims. */
const change: Readonly<Record<ChainId, bigint | null>> = {
  1: parseEther('0.002'),
  77: null,
  99: null,
  137: parseEther('1'),
};

/** How many ids are looked up first. An owner mostly has a product among them. */
const firstIds = 30;
/** How many are then looked up at once. Anybody can reserve thousands in the wallet's name. */
const idsAtOnce = 600;

/** Asks the chains themselves what a wallet holds. That takes no key, so the wallet needn't be open. */
@Injectable({ providedIn: 'root' })
export class HeldOnChain {
  private readonly last = inject(LastCollection);
  private readonly zerlin = inject(ZerlinService);

  /**
   * One certificate of each network, and money. A node may take `timeLimit` milliseconds for its first answer, and twice as
   * long to tell products from ids that are only reserved.
   */
  async by(address: string, chainTypes: readonly ChainType[], timeLimit: number): Promise<Holding[]> {
    const lists = await Promise.all(chainTypes.map((chainType) => this.last.read(chainType, address)));
    // A silent node is no reason to warn a newcomer, whose wallet is empty.
    const ifSilent: Holding[] = lists.some(Boolean) ? ['unrefuted'] : [];
    const networks = chainTypes.flatMap((chainType) => CHAIN_TYPE_DETAILED[chainType]);
    const holdings = [
      ...networks.map(({ name }) => this.certificateOn(name, address, timeLimit)),
      ...Object.keys(change).map((chainId) => moneyOn(Number(chainId) as ChainId, address, timeLimit)),
    ];
    return (await Promise.all(holdings.map((reading) => reading.catch(() => ifSilent)))).flat();
  }

  private async certificateOn(network: Network, owner: string, timeLimit: number): Promise<Holding[]> {
    const open = async () => {
      const reader = await this.zerlin.openReader(network);
      return { reader, count: Number(await reader.contracts.smartAssetContract.methods.balanceOf(owner).call()) };
    };
    const { reader, count } = await withTimeout(timeLimit, open());
    const search = findCertificate(reader, owner, count, AbortSignal.timeout(2 * timeLimit));
    return withTimeout(2 * timeLimit, search).then(
      (id): Holding[] => (id ? [keyOf({ network, certificateId: id })] : []),
      () => ['unrefuted'],
    );
  }
}

/** The first id that is more than reserved. */
async function findCertificate(
  reader: ZerlinWallet,
  owner: string,
  count: number,
  signal: AbortSignal,
): Promise<string | undefined> {
  const { tokenOfOwnerByIndex } = reader.contracts.smartAssetContract.methods;
  const idIfReal = async (index: number): Promise<string[]> => {
    const id = String(BigInt((await reader.web3.callTogether(tokenOfOwnerByIndex(owner, index)))!));
    return (await partiesOnChain(reader, id)).issuer ? [id] : [];
  };
  for (let start = 0, size = firstIds; start < count; start += size, size = idsAtOnce) {
    signal.throwIfAborted();
    const indexes = Array.from({ length: Math.min(size, count - start) }, (_, index) => start + index);
    const [found] = (await Promise.all(indexes.map(idIfReal))).flat();
    if (found) return found;
  }
  return undefined;
}

async function moneyOn(chainId: ChainId, address: string, timeLimit: number): Promise<Holding[]> {
  const most = change[chainId];
  if (most === null) return [];
  const node = new ChainClient(nodes[chainId], { timeLimit });
  return BigInt(await node.getBalance(address)) > most ? [`money/${chainId}`] : [];
}
