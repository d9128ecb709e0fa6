import { creditTypeEnum, type CreditType } from '../../../../models/credit.ts';
import type { SendResult } from '../../../../models/send-result.ts';
import { Service } from '../../service.ts';
import type { WalletServices } from '../../wallet-services.ts';
import { creditNumber } from '../balance-service/balance-service.ts';

/** The wallet's operations by name; each can be taken out and called on its own. */
export class WalletCustomMethodService extends Service<keyof WalletServices> {
  getMethods() {
    const { accessTokenCreator, accessTokenValidator, balances, blockchainUtils, faucet, gasStation, proxy } =
      this.services;
    return {
      requestZelk: faucet.requestZelk,
      requestPoa: faucet.requestPoa,
      cancelTransactions: blockchainUtils.cancelTransactions,
      balanceOfZelk: balances.balanceOfZelk,
      balanceOfQent: balances.balanceOfQent,
      balanceOfPoa: balances.balanceOfPoa,
      balanceOfZelkReadable: balances.balanceOfZelkReadable,
      getCreditPrice: balances.getCreditPrice,
      approveStore: this.approveStore,
      buyCredits: this.buyCredits,
      balanceOfCredit: balances.balanceOfCredit,
      getAllMyMessageIds: proxy.getAllMyMessageIds,
      createActionZerlinAccessTokenLink: accessTokenCreator.createActionZerlinAccessTokenLink,
      decodeZerlinAccessToken: accessTokenValidator.decodeZerlinAccessToken,
      createCertificateZerlinAccessToken: accessTokenCreator.createCertificateZerlinAccessToken,
      isCertificateZerlinAccessTokenValid: accessTokenValidator.isCertificateZerlinAccessTokenValid,
      isZerlinAccessTokenValid: accessTokenValidator.isZerlinAccessTokenValid,
      getZerlinAccessTokenJWT: accessTokenValidator.getZerlinAccessTokenJWT,
      createWalletAccessToken: accessTokenCreator.createWalletAccessToken,
      fetchGasPrice: gasStation.fetchGas,
    };
  }

  /** Lets the store take tokens from the wallet, as many as it will ever need. */
  readonly approveStore = (): Promise<SendResult> => {
    const { configuration, contracts } = this.services;
    const store = configuration.zerlinConfiguration.store!.address!;
    return contracts.zelkContract.methods.approve(store, `1${'0'.repeat(28)}`).send();
  };

  /** Buys with the wallet's tokens; fails with the reasons. */
  readonly buyCredits = async (
    creditType: CreditType,
    quantity: number | string,
    receiver = this.services.wallet.address,
  ): Promise<SendResult> => {
    const { contracts } = this.services;
    const type = creditNumber(creditType);
    return contracts.storeContract.methods.buyCredit(type, quantity, receiver).send();
  };

  readonly getCreditTypes = (): CreditType[] => Object.values(creditTypeEnum);
}
