import { Service } from '../../service.ts';

export class BalanceService extends Service<'contracts' | 'wallet' | 'chain'> {}
