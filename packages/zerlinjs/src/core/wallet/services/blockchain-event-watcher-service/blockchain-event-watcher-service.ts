import { Service } from '../../service.ts';

export class BlockchainEventWatcherService extends Service<
  'contracts' | 'wallet' | 'cache' | 'eventEmitter' | 'chain' | 'pastEvents' | 'configuration'
> {}
