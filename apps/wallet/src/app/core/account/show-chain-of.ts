import type { Network } from '@zerlin/deployment';
import { firstValueFrom } from 'rxjs';
import { getChainTypeFromNetwork } from '../../../config/chain-types';
import type { UserService } from './user.service';

/** Moves the wallet to the chain type of a network, so that the collection lists a certificate on it. */
export async function showChainOf(network: Network, { $chainType }: UserService): Promise<void> {
  const chainType = getChainTypeFromNetwork(network)!;
  // Setting it, even to the same value, initialises the SDK again and reloads the collection.
  if (chainType !== (await firstValueFrom($chainType.get()))) $chainType.set(chainType);
}
