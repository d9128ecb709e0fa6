import { Service } from '../../service.ts';

export class ContractService extends Service<'wallet' | 'chain' | 'faucet' | 'configuration' | 'utils'> {}
