import { ChainClient } from '../../../libs/chain-client/chain-client.ts';
import { Service } from '../../service.ts';

export class Web3Service extends Service<'configuration'> {
  web3 = connect(this.services.configuration.zerlinConfiguration.web3Provider);
}

const connect = (provider: string | ChainClient) =>
  typeof provider === 'string' ? new ChainClient(provider) : provider;
