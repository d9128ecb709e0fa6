import type { NETWORK } from '../../models/network.ts';
import { KeyWalletBuilder } from '../wallet/key-wallet-builder.ts';
import { learnServerTime } from '../wallet/services/jwt-service/learn-server-time.ts';
import { configure } from './configure.ts';
import type { CustomConfiguration } from './zerlin.ts';

/** Like `Zerlin.init`, for wallets without a recovery phrase. */
export async function connect(networkName: NETWORK, custom: CustomConfiguration): Promise<KeyWalletBuilder> {
  const configuration = await configure(networkName, custom);
  // Learn the server's time now, for the first access token. Who brings an address file may want no request at all.
  if (!custom.protocolConfiguration) void learnServerTime(configuration);
  return new KeyWalletBuilder(configuration);
}
