import { Injectable, inject } from '@angular/core';
import { ReplaySubject, firstValueFrom, merge } from 'rxjs';
import { isHash } from 'viem';
import { Dialogs } from '../../../core/ui/dialogs';
import { AppModals } from '../modals/app-modals.service';
import { getCurrencySymbol, getProviderOfChain } from '../signing/chain-utils';
import { estimateGas, gweiToWei, readPlainTransaction, writeTransaction } from '../signing/dapp-transaction';
import { endOfToken } from '../signing/acting-token';
import { GasStationService } from '../signing/gas-station.service';
import {
  WalletConnectRequestHandlerService,
  supportedMethods,
} from '../signing/wallet-connect-request-handler.service';
import { textOfFailure } from '../signing/signer';
import type { CallRequest, Connector } from './connector';
import { websiteOf } from './website-of';

const transactionMethods = ['eth_signTransaction', 'eth_sendTransaction'];

/** A request with the chain that the session had when it arrived: the user may have changed it since. */
interface Call {
  connector: Connector;
  request: CallRequest;
  chainId: number;
  website: string;
}

interface Consent {
  accepted?: boolean;
  /** There is nothing to ask or to do. */
  skipped?: boolean;
  /** The request is refused without asking. */
  errorMsgKey?: string;
  /** The transaction as the user has seen it. */
  shownRequest?: CallRequest;
  dismissLoaderFunc?: () => void;
}

/** Answers each request of an app that is connected by WalletConnect 1, after asking the user. */
@Injectable({ providedIn: 'root' })
export class CallRequestsService {
  private readonly dialogs = inject(Dialogs);
  private readonly gasStation = inject(GasStationService);
  private readonly modals = inject(AppModals);
  private readonly requestHandler = inject(WalletConnectRequestHandlerService);

  async callRequestHandler(connector: Connector, request: CallRequest): Promise<void> {
    if (!(supportedMethods as readonly string[]).includes(request.method)) {
      await connector.rejectRequest(request.id, 'JSON RPC method not supported');
      return;
    }
    const { chainId, peerMeta } = connector.session;
    const website = websiteOf(peerMeta);
    const call = { connector, request, chainId, website };
    let consent: Consent = {};
    try {
      consent = await this.callRequestModalHandler(call);
      await this.answer(call, consent);
    } catch (error) {
      console.warn('[WalletConnect] An error has occurred: ', error);
      const reason = error instanceof Error ? error.message : String(error);
      await connector.rejectRequest(request.id, `An error has occurred: ${reason}`);
      if (consent.accepted) this.displayErrorModal(website, textOfFailure(error));
      else if (connector.connected) this.displayErrorModal(website, textOfFailure(error), connector);
    } finally {
      consent.dismissLoaderFunc?.();
    }
  }

  private async answer(call: Call, { accepted, skipped, errorMsgKey, shownRequest }: Consent): Promise<void> {
    const { connector, request, website } = call;
    if (skipped) {
      await connector.approveRequest(request.id, '');
    } else if (errorMsgKey) {
      await connector.rejectRequest(request.id, '');
      this.displayErrorModal(website, errorMsgKey, connector);
    } else if (accepted) {
      await this.carryOut({ ...call, request: shownRequest ?? request });
    } else {
      await connector.rejectRequest(request.id, 'Rejected by user');
    }
  }

  /** Call it only after the user's consent. */
  private async carryOut({ connector, request, chainId, website }: Call): Promise<void> {
    const { result, errorMsg } = await this.requestHandler.inTurn(chainId, async () => {
      if (!connector.connected) throw new Error('The app has left'); // while others' requests were carried out
      return this.requestHandler.handleRequest(request);
    });
    if (errorMsg) {
      await connector.rejectRequest(request.id, errorMsg);
      return;
    }
    if (request.method === 'wallet_switchEthereumChain') {
      await connector.updateSession({ chainId: targetChainOf(request) });
    }
    await connector.approveRequest(request.id, result ?? '');
    void this.modals.tellWhileUnconfirmed(firstValueFrom(merge(connector.$delivered, connector.$disconnect)));
    if (request.method === 'eth_sendTransaction' && result?.startsWith('0x')) {
      this.displaySuccessModal(website, 'WalletConnect.success.tx');
    }
  }

  private async callRequestModalHandler(call: Call): Promise<Consent> {
    const { connector, request } = call;
    if (transactionMethods.includes(request.method)) return this.displayTransactionModal(call);
    if (request.method !== 'wallet_switchEthereumChain') return { accepted: await this.displaySignMessageModal(call) };

    const target = targetChainOf(request);
    if (target === connector.session.chainId) return { skipped: true };
    if (!(await getProviderOfChain(target))) return { errorMsgKey: 'WalletConnect.error.unsupportedNetwork' };
    return { accepted: await this.displaySwitchChainModal(call, target) };
  }

  private async displaySignMessageModal({ connector, request, website }: Call): Promise<boolean> {
    const { WalletSignMessageModalComponent } = await import('../modals/wallet-sign-message-modal.component');
    const message = messageOf(request);
    const isTypedData = request.method === 'eth_signTypedData';
    const isDigest = request.method === 'eth_sign' && isHash(message);
    const inputs = { website, message, isTypedData, isDigest, actsUntil: endOfToken(message) };
    return this.modals.askOwner(WalletSignMessageModalComponent, async () => inputs, connector.asker);
  }

  /** The transaction is signed with the gas and the price that are shown. */
  private async displayTransactionModal({ connector, request, chainId, website }: Call): Promise<Consent> {
    const transaction = readPlainTransaction(request.params[0], chainId);
    const { WalletTransactionModalComponent } = await import('../modals/wallet-transaction-modal.component');
    const signOnly = request.method === 'eth_signTransaction';
    let shownRequest: CallRequest | undefined;
    const readInputs = async () => {
      const [gasPrice, gas] = await Promise.all([
        this.gasStation.fetchGasStation(chainId),
        transaction.gas ?? estimateGas(chainId, transaction),
      ]);
      const shown = writeTransaction({ ...transaction, gas });
      shownRequest = { ...request, params: [{ ...shown, gasPrice: gasPrice.fastest }] };
      return {
        ...{ website, signOnly, gasPrice, symbol: getCurrencySymbol(chainId) },
        payload: { ...request, params: [shown] },
        weiPerGas: gweiToWei(gasPrice.fastest), // in whole gwei, the fee of a quiet day would be 0
      };
    };
    const accepted = await this.modals.askOwner(WalletTransactionModalComponent, readInputs, connector.asker);
    return {
      accepted,
      shownRequest,
      dismissLoaderFunc:
        accepted && !signOnly ? this.displayTimedLoader('WalletConnect.transaction.sending') : undefined,
    };
  }

  private async displaySwitchChainModal({ connector, website }: Call, chainId: number): Promise<boolean> {
    const { WalletSwitchChainModalComponent } = await import('../modals/wallet-switch-chain-modal.component');
    return this.modals.ask(WalletSwitchChainModalComponent, { website, chainId }, connector.asker);
  }

  /** Gives the operation that closes the loader. */
  private displayTimedLoader(message: string): () => void {
    const done = new ReplaySubject<void>(1);
    const options = {
      cssClass: 'modal-loading',
      backdropDismiss: false,
      staysOpen: true,
      closeOn: done,
      inputs: { message },
    };
    ignoreFailure(
      import('../modals/wallet-connection-loader.component').then(({ WalletConnectionLoaderComponent }) =>
        this.dialogs.modal(WalletConnectionLoaderComponent, options),
      ),
    );
    return () => done.next();
  }

  /** Without a message it shows its own text. `causedBy` is the app behind a failure that follows no consent. */
  private displayErrorModal(website: string, customMsg = '', causedBy?: Connector): void {
    const inputs = { website, customMsg };
    ignoreFailure(
      import('../modals/wallet-error-modal.component').then(({ WalletErrorModalComponent }) =>
        this.modals.tell(WalletErrorModalComponent, { inputs }, causedBy?.asker),
      ),
    );
  }

  private displaySuccessModal(website: string, customMsg: string): void {
    const inputs = { website, customMsg };
    ignoreFailure(
      import('../modals/wallet-success-modal.component').then(({ WalletSuccessModalComponent }) =>
        this.modals.tell(WalletSuccessModalComponent, { inputs }),
      ),
    );
  }
}

/** For a modal that only tells: the app that asked gets its answer in any case. */
const ignoreFailure = (shown: Promise<unknown>): void =>
  void shown.catch((error: unknown) => console.warn('[WalletConnect] A modal did not open', error));

/** NaN for a request that names none. */
const targetChainOf = ({ params: [target] }: CallRequest): number =>
  Number((target as { chainId?: unknown } | null | undefined)?.chainId ?? NaN);

function messageOf({ method, params }: CallRequest): string {
  const message = params[method === 'personal_sign' ? 0 : 1];
  if (message === undefined || message === null) throw new Error('The request has no message');
  return typeof message === 'string' ? message : JSON.stringify(message);
}
