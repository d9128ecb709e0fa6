import { Injectable, inject } from '@angular/core';
import { AppModals, type AskingApp } from '../modals/app-modals.service';
import { endOfToken } from '../signing/acting-token';
import { getCurrencySymbol } from '../signing/chain-utils';
import { writeTransaction, type DappTransaction } from '../signing/dapp-transaction';
import { textOfFailure } from '../signing/signer';
import { websiteOf, type Peer } from './peer';
import type { SessionTerms } from './session-terms';
import { WalletConnectV2Utils } from './wallet-connect-v2-utils.service';

/** An app that asks the user something, and how it describes itself. */
export interface Asker extends Omit<AskingApp, 'disconnect' | 'website'> {
  peer: Peer;
}

/** Asks the user for consent to what an app wants. */
@Injectable({ providedIn: 'root' })
export class WalletConnectV2ModalService {
  private readonly modals = inject(AppModals);
  private readonly utils = inject(WalletConnectV2Utils);

  async askToConnect(asker: Asker, { namespaces: _, ...terms }: SessionTerms): Promise<boolean> {
    const { SessionProposalModalComponent } = await import('../modals/session-proposal-modal.component');
    return this.modals.ask(
      SessionProposalModalComponent,
      { ...(await this.siteOf(asker.peer)), ...terms },
      this.appOf(asker),
    );
  }

  /** The message is a text, bytes as hexadecimal text, or typed data as JSON. */
  async askToSign(asker: Asker, message: string, { isTypedData = false, modalTitle = '' } = {}): Promise<boolean> {
    const { WalletSignMessageModalComponent } = await import('../modals/wallet-sign-message-modal.component');
    const inputs = { message, isTypedData, modalTitle, actsUntil: endOfToken(message) };
    return this.modals.askOwner(
      WalletSignMessageModalComponent,
      async () => ({ ...(await this.siteOf(asker.peer)), ...inputs }),
      this.appOf(asker),
    );
  }

  askToSignIn(asker: Asker, message: string): Promise<boolean> {
    return this.askToSign(asker, message, { modalTitle: 'WalletConnect.v2.titles.authenticationRequest' });
  }

  /** `readTransaction` gives the transaction with its gas and its price. */
  async askForTransaction(
    asker: Asker,
    readTransaction: () => Promise<DappTransaction & { chainId: number }>,
    { signOnly }: { signOnly: boolean },
  ): Promise<boolean> {
    const { WalletTransactionModalComponent } = await import('../modals/wallet-transaction-modal.component');
    const app = this.appOf(asker);
    const readInputs = async () => {
      const [site, transaction] = await Promise.all([this.siteOf(asker.peer), readTransaction()]);
      return {
        ...site,
        payload: { params: [writeTransaction(transaction)] },
        weiPerGas: transaction.maxFeePerGas ?? transaction.gasPrice,
        symbol: getCurrencySymbol(transaction.chainId),
        signOnly,
      };
    };
    return this.modals.askOwner(WalletTransactionModalComponent, readInputs, app).catch((error: unknown) => {
      void this.tellFailure(asker.peer, error, app); // whoever has entered the PIN expects a question
      throw error;
    });
  }

  /** Tells that nothing was done. `causedBy` is the app behind a failure that follows no consent. */
  async tellFailure(peer: Peer, error: unknown, causedBy?: AskingApp): Promise<void> {
    const { WalletErrorModalComponent } = await import('../modals/wallet-error-modal.component');
    const { website, isVerified } = await this.siteOf(peer);
    const inputs = { website, isVerified, customMsg: textOfFailure(error) };
    await this.modals.tell(WalletErrorModalComponent, { inputs }, causedBy);
  }

  private appOf({ code, peer, $ended }: Asker): AskingApp {
    return { code, website: websiteOf(peer), $ended, disconnect: () => this.utils.disconnect(code) };
  }

  private async siteOf(peer: Peer) {
    const verified = await this.utils.verifiedSiteOf(peer);
    return { logo: verified?.img, website: websiteOf(peer), appName: peer.name, isVerified: !!verified };
  }
}
