import { Service } from '../../service.ts';

export class GetPastEventService extends Service<'contracts' | 'http' | 'configuration' | 'chain' | 'utils'> {}
