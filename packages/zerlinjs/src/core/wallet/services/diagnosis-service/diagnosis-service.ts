import { Service } from '../../service.ts';

/** Why a transaction failed. */
export class DiagnosisService extends Service<
  'contracts' | 'configuration' | 'balances' | 'wallet' | 'certificateUtils'
> {}
