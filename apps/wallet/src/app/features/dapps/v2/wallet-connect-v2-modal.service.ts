import { Injectable, inject } from '@angular/core';
import { parseUrl } from '../../../core/helpers/parse-url';
import { AppModals, type AskingApp } from '../modals/app-modals.service';
import { endOfToken } from '../signing/acting-token';
import { getCurrencySymbol } from '../signing/chain-utils';
import { writeTransaction, type DappTransaction } from '../signing/dapp-transaction';
import { textOfFailure } from '../signing/signer';
import type { Peer } from './peer';
import type { SessionTerms } from './session-terms';
import { WalletConnectV2Utils } from './wallet-connect-v2-utils.service';

/** An app that asks the user something, and how it describes itself. */
export interface Asker extends Omit<AskingApp, 'disconnect'> {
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
    return this.modals.askOwner(
      WalletSignMessageModalComponent,
      { ...(await this.siteOf(asker.peer)), message, isTypedData, modalTitle, actsUntil: endOfToken(message) },
      this.appOf(asker),
    );
  }

  askToSignIn(asker: Asker, message: string): Promise<boolean> {
    return this.askToSign(asker, message, { modalTitle: 'WalletConnect.v2.titles.authenticationRequest' });
  }

  /** The transaction has its price, and its gas if that could be estimated. */
  async askForTransaction(
    asker: Asker,
    transaction: DappTransaction & { chainId: number },
    { signOnly }: { signOnly: boolean },
  ): Promise<boolean> {
    const { WalletTransactionModalComponent } = await import('../modals/wallet-transaction-modal.component');
    const inputs = {
      payload: { params: [writeTransaction(transaction)] },
      weiPerGas: transaction.maxFeePerGas ?? transaction.gasPrice,
      symbol: getCurrencySymbol(transaction.chainId),
      signOnly,
    };
    return this.modals.askOwner(
      WalletTransactionModalComponent,
      { ...(await this.siteOf(asker.peer)), ...inputs },
      this.appOf(asker),
    );
  }

  /** Tells that what the user has agreed to was not done. */
  async tellFailure(peer: Peer, error: unknown): Promise<void> {
    const { WalletErrorModalComponent } = await import('../modals/wallet-error-modal.component');
    const { website, isVerified } = await this.siteOf(peer);
    const inputs = { website, isVerified, customMsg: textOfFailure(error) };
    await this.modals.tell(WalletErrorModalComponent, { inputs });
  }

  private appOf({ code, $ended }: Asker): AskingApp {
    return { code, $ended, disconnect: () => this.utils.disconnect(code) };
  }

  private async siteOf(peer: Peer) {
    const { name, url } = peer;
    const verified = await this.utils.verifiedSiteOf(peer);
    return { logo: verified?.img, website: name || parseUrl(url)?.hostname, isVerified: !!verified };
  }
}
