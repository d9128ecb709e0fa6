import { creditTypeEnum, type CreditType } from '../../../../models/credit.ts';
import type { SendResult } from '../../../../models/send-result.ts';
import { Service } from '../../service.ts';
import type { WalletServices } from '../../wallet-services.ts';
import { creditNumber } from '../balance-service/balance-service.ts';
import { groupMethods } from './grouped-methods.ts';
import { createMethods } from './methods.ts';

/** Builds `wallet.methods` and `wallet.zerlinMethods`, and implements the store purchases among them. */
export class WalletCustomMethodService extends Service<keyof WalletServices> {
  getMethods() {
    return createMethods(this.services, this);
  }

  zerlinMethods() {
    console.info('zerlin Methods is a beta feature. It will evolve in future');
    return groupMethods(this.getMethods(), this);
  }

  /** Gives the store contract a practically unlimited Zelk allowance. */
  readonly approveStore = async (): Promise<SendResult> => {
    const { configuration, contracts } = this.services;
    const store = configuration.zerlinConfiguration.store!.address!;
    return contracts.zelkContract.methods.approve(store, `1${'0'.repeat(28)}`).send();
  };

  /** Pays in Zelk. A failed transaction rejects with a list of `DiagnosisRecord`. */
  readonly buyCredits = async (
    creditType: CreditType,
    quantity: number | string,
    receiver = this.services.wallet.address,
  ): Promise<SendResult> => {
    const { contracts, diagnosis } = this.services;
    const purchase = contracts.storeContract.methods.buyCredit(creditNumber(creditType), quantity, receiver);
    return purchase
      .send()
      .catch((error: unknown) =>
        diagnosis.rejectWithDiagnosis([diagnosis.isStoreApprove(), diagnosis.isZelkCredit()], error),
      );
  };

  readonly getCreditTypes = (): CreditType[] => Object.values(creditTypeEnum);
}
