import { Service } from '../../service.ts';

export class ZerlinBlockchainProxyService extends Service<
  'contracts' | 'http' | 'configuration' | 'wallet' | 'accessTokenCreator' | 'pastEvents' | 'chain'
> {}
