import { Service } from '../../service.ts';

export class TransactionReadableService extends Service<'configuration'> {}
