import { creditTypeEnum, type CreditType } from '../../../../models/credit.ts';
import type { SendResult } from '../../../../models/send-result.ts';
import { Service } from '../../service.ts';
import type { WalletServices } from '../../wallet-services.ts';
import { creditNumber } from '../balance-service/balance-service.ts';
import { groupMethods } from './grouped-methods.ts';
import { createMethods } from './methods.ts';

/** Hands out the wallet's operations, and adds a few of its own. */
export class WalletCustomMethodService extends Service<keyof WalletServices> {
  getMethods() {
    return createMethods(this.services, this);
  }

  zerlinMethods() {
    console.info('zerlin Methods is a beta feature. It will evolve in future');
    return groupMethods(this.getMethods(), this);
  }

  /** Lets the store take tokens from the wallet, as many as it will ever need. */
  readonly approveStore = async (): Promise<SendResult> => {
    const { configuration, contracts } = this.services;
    const store = configuration.zerlinConfiguration.store!.address!;
    return contracts.zelkContract.methods.approve(store, `1${'0'.repeat(28)}`).send();
  };

  /** Pays with the wallet's tokens; fails with the reasons. */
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
