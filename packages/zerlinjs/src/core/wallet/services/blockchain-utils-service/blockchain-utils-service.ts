import { Service } from '../../service.ts';

export class BlockchainUtilsService extends Service<'wallet' | 'chain' | 'configuration'> {}
