import { Service } from '../../service.ts';

export class BatchService extends Service<'wallet' | 'chain' | 'utils' | 'configuration'> {}
