import { Service } from '../../service.ts';

export class SimpleStore extends Service<'store' | 'configuration' | 'wallet' | 'eventEmitter'> {}
