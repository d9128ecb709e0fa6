import type { NETWORK } from '../../models/network.ts';
import { KeyWalletBuilder } from '../wallet/key-wallet-builder.ts';
import { learnServerTime } from '../wallet/services/jwt-service/learn-server-time.ts';
import { configure } from './configure.ts';
import type { CustomConfiguration } from './zerlin.ts';

/** Like `Zerlin.init`, for wallets without a recovery phrase. */
export async function connect(networkName: NETWORK, custom: CustomConfiguration): Promise<KeyWalletBuilder> {
  const configuration = await configure(networkName, custom);
  // Early, so that the first access token need not wait for it. Who brings the addresses may want no request at all.
  if (!custom.protocolConfiguration) void learnServerTime(configuration);
  return new KeyWalletBuilder(configuration);
}
