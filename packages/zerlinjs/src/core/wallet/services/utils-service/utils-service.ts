import type { TransactionOptions } from '../../../../models/contracts.ts';
import { Service } from '../../service.ts';
import { prepareTransaction } from './prepare-transaction.ts';

/** Links, passphrases, signed proofs, imprints. */
export class UtilsService extends Service<'chain' | 'configuration' | 'wallet' | 'http' | 'gasStation'> {
  readonly prepareTransaction = (
    encodeABI: string,
    contractAddress: string,
    overrideNonce?: number,
    transaction?: TransactionOptions,
  ) => prepareTransaction(this.services, encodeABI, contractAddress, overrideNonce, transaction);
}
