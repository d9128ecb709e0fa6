import { deployment } from '@zerlin/deployment';
import { NETWORK } from '../../../../models/network.ts';
import { Service } from '../../service.ts';

const testNetworks: readonly NETWORK[] = [NETWORK.testnet, NETWORK.zerlinTestnet];

export class POAAndZelkService extends Service<'http' | 'configuration' | 'wallet'> {
  /** Asks the faucet for test tokens. */
  readonly requestZelk = async (): Promise<unknown> => {
    const { configuration, http, wallet } = this.services;
    try {
      if (!testNetworks.includes(configuration.zerlinConfiguration.networkName)) {
        throw new Error('You are not on the testnet network');
      }
      return await http.fetch(`${deployment.services.faucet}/faucet/testnet/${wallet.address}/zelk`);
    } catch (error) {
      const reason = (error as Error | undefined)?.message;
      // Host apps know this text: it doesn't depend on the error's name.
      const message = `An error occured when requesting Zelk. ${reason ? `Error: ${reason}` : error}`;
      console.warn(message);
      throw new Error(message, { cause: error });
    }
  };

  /** @deprecated Does nothing. */
  readonly requestPoa = async (): Promise<true> => {
    console.warn(
      'Method requestPoa is deprecated and should not be used anymore. The funding is automatic if you are using Zerlin gateways.',
    );
    return true;
  };
}
