import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import { BehaviorSubject, delay, filter, firstValueFrom, merge, take, takeUntil, type Observable } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { reconnections } from '../../../core/native/app-resume';
import { collectionUrl } from '../../../core/platform/app-urls';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { AppModals } from '../modals/app-modals.service';
import { getExplorerOfChain, getProviderOfChain } from '../signing/chain-utils';
import { WalletConnectRequestHandlerService } from '../signing/wallet-connect-request-handler.service';
import { parseUri } from '../wallet-connect-link';
import { CallRequestsService } from './call-requests.service';
import { Connector, resumeFarewell } from './connector';
import { forgetSession, readSession, sessionOfUri, type SessionRecord } from './session-record';
import { websiteOf } from './website-of';

/** How long after a link the dApp's session request must have arrived, in ms. */
const CONNECTION_TIMEOUT = 12_750;
/** The same, counted from the connection to the bridge, which delivers the request of a fresh code at once. */
const HANDSHAKE_TIMEOUT = 2750;

const { name, url } = environment.walletConnectV2.metadata;
/** How the wallet describes itself to dApps. */
const clientMeta = { name, url, description: `${name} App`, icons: [''] };

type OnScanProcessed = (outcome: { shutdownCamera: boolean }) => void;

/** A new code, or the session of an earlier run. */
type ConnectionOptions = { uri: string; isWanted: () => boolean } | { session: SessionRecord };

/** A snapshot for the developer tools. */
export interface WalletConnectDevToolsInfo {
  connected: boolean;
  /** -1 before any session. */
  chainId: number;
  rpcUrl: string | null;
  getAddrExplorerUrl(): Promise<string | null>;
  disconnect(): void;
}

/** Keeps at most one session with an app that speaks WalletConnect 1. Restores the stored one when it is created. */
@Injectable({ providedIn: 'root' })
export class WalletConnectService {
  private readonly callRequests = inject(CallRequestsService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly modals = inject(AppModals);
  private readonly navigation = inject(NavController);
  private readonly requestHandler = inject(WalletConnectRequestHandlerService);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly zerlin = inject(ZerlinService);

  private connector: Connector | null = null;
  private onScanProcessed: OnScanProcessed = () => undefined;
  /** The timer of the latest link, until its session request has arrived or the link is given up. */
  private connectionTimeout?: ReturnType<typeof setTimeout>;

  constructor() {
    reconnections().subscribe(() => this.connector?.reconnect());
    resumeFarewell();
    void this.tryRestorePreviousSession();
  }

  /** Takes the URI of a WalletConnect 1 code. Modals and alerts tell the user what comes of it. */
  handleLink(uri: string, onScanProcessed: OnScanProcessed = () => undefined): void {
    this.onScanProcessed = onScanProcessed;
    this.zerlin.open(); // a user waits
    const session = this.connector?.session ?? readSession();
    if (session?.handshakeTopic === parseUri(uri).topic) {
      // Apps on the same phone open their link again with each request, to bring the wallet to the front.
      if (session.handshakeId) onScanProcessed({ shutdownCamera: true });
      return;
    }
    clearTimeout(this.connectionTimeout);
    const timeout = setTimeout(() => this.onConnectionTimeout(), CONNECTION_TIMEOUT);
    this.connectionTimeout = timeout;
    void this.initSession({ uri, isWanted: () => this.connectionTimeout === timeout });
  }

  /** False when nothing is stored. */
  async tryRestorePreviousSession(): Promise<boolean> {
    const session = readSession();
    if (session) await this.initSession({ session });
    else forgetSession(); // it may be there and unreadable
    return !!session;
  }

  async tryKillCurrentSession({ forceReject = false } = {}): Promise<void> {
    const { connector } = this;
    const ending = forceReject ? connector?.rejectSession('Forced Session Reject') : connector?.killSession();
    await ending?.catch(() => undefined);
  }

  async displayCompatibleModal(): Promise<void> {
    const { ScanCompatibleModalComponent } = await import('../modals/scan-compatible-modal.component');
    await this.modals.tell(ScanCompatibleModalComponent, { backdropDismiss: true });
  }

  async getDevToolsInfos(): Promise<WalletConnectDevToolsInfo> {
    const account = this.requestHandler.account();
    const chainId = this.requestHandler.chainId();
    const rpcUrl = this.requestHandler.rpcUrl();
    return {
      connected: !!this.connector?.connected,
      chainId,
      rpcUrl,
      getAddrExplorerUrl: async () => {
        const explorer = account && rpcUrl && (await getExplorerOfChain(chainId));
        return explorer ? `${explorer}/address/${account}` : null;
      },
      disconnect: () => void this.tryKillCurrentSession(),
    };
  }

  private async initSession(options: ConnectionOptions): Promise<void> {
    const isGivenUp = (): boolean => 'uri' in options && !options.isWanted();
    await firstValueFrom(this.zerlin.$walletInitialize);
    const starting = runInQueue(this, async () => {
      if (isGivenUp()) return;
      this.eventLogger.logEvent('wallet-connect_initSession-start');
      if ('uri' in options) await this.tryKillCurrentSession();

      const isReady = await this.requestHandler.init('session' in options ? options.session.chainId : 1);
      if (!isReady) forgetSession();
      if (!isReady || isGivenUp()) return;

      const connector = this.handleConnection(options);
      if (!connector) return;
      this.eventLogger.logEvent('wallet-connect_initSession-start-success');
      this.initWatcher(connector);
    });
    // The user learns of it by the time-out of the link.
    await starting.catch((error: unknown) => console.warn('[WalletConnect] The session did not start', error));
  }

  private handleConnection(options: ConnectionOptions): Connector | undefined {
    try {
      const session = 'session' in options ? options.session : sessionOfUri(options.uri, clientMeta);
      return (this.connector = new Connector(session));
    } catch (error) {
      this.eventLogger.logEvent('wallet-connect_handleConnection-error', { error: String(error) });
      return undefined;
    }
  }

  private initWatcher(connector: Connector): void {
    this.eventLogger.logEvent('wallet-connect_initWatcher');
    // While the bridge can't be reached, nobody knows whether the code has expired. Then only `connectionTimeout` ends it.
    const $handshakeDue = connector.$bridgeReached.pipe(take(1), delay(HANDSHAKE_TIMEOUT));
    $handshakeDue.pipe(takeUntil(connector.$disconnect)).subscribe(() => {
      if (!connector.session.handshakeId) this.onHandshakeError();
    });

    connector.$sessionRequest.subscribe(({ chainId }) => void this.onSessionRequest(connector, chainId));
    connector.$callRequest.subscribe((request) => void this.callRequests.callRequestHandler(connector, request));
    connector.$disconnect.subscribe(() => {
      this.eventLogger.logEvent('wallet-connect_onDisconnect');
      if (this.connector === connector) this.connector = null;
    });
    // After an import the app must not go on with the old wallet's address.
    this.zerlin.$address.pipe(takeUntil(connector.$disconnect)).subscribe((address) => {
      if (!connector.session.accounts.includes(address)) void connector.updateSession({ accounts: [address] });
    });
  }

  private async onSessionRequest(connector: Connector, requestedChainId: number | null): Promise<void> {
    this.eventLogger.logEvent('wallet-connect_onSession_request');
    this.endWaiting({ shutdownCamera: true });
    void this.navigation.navigateForward(collectionUrl);
    try {
      await this.displayApproveSessionModal(connector, await getStartingChainId(requestedChainId));
    } catch (error) {
      this.eventLogger.logEvent('wallet-connect_displayApproveSessionModal-reject', { error: String(error) });
      await connector.rejectSession('User rejected session request');
    }
  }

  private async displayApproveSessionModal(connector: Connector, chainId: number): Promise<void> {
    this.eventLogger.logEvent('wallet-connect_displayApproveSessionModal');
    const { ConnectToWebsiteModalComponent } = await import('../modals/connect-to-website-modal.component');
    const inputs = { website: websiteOf(connector.session.peerMeta) };
    if (!(await this.modals.ask(ConnectToWebsiteModalComponent, inputs, connector.asker))) {
      await connector.rejectSession('User rejected session request');
      return;
    }
    const firstReqReceived = new BehaviorSubject(false);
    connector.$callRequest.subscribe(() => firstReqReceived.next(true));

    await this.requestHandler.trySwitchChain(chainId);
    await connector.approveSession({ chainId, accounts: [await firstValueFrom(this.zerlin.$address)] });
    this.eventLogger.logEvent('wallet-connect_displayApproveSessionModal-approve');
    this.tellOnceConnected(connector, inputs, firstReqReceived.pipe(filter(Boolean)));
  }

  /** The app has the approval once the bridge has confirmed it, or once the app requests something (`$requested`). */
  private tellOnceConnected(connector: Connector, inputs: { website: string }, $requested: Observable<unknown>): void {
    const $over = merge($requested, connector.$disconnect);
    const $delivered = connector.$delivered.pipe(take(1));
    void this.modals.tellWhileUnconfirmed(firstValueFrom(merge($delivered, $over)));
    $delivered.pipe(takeUntil($over)).subscribe(() => this.displayConnectedModal(inputs, $requested));
  }

  /** It closes at the app's first request, which brings a modal of its own. */
  private displayConnectedModal(inputs: { website: string }, closeOn: Observable<unknown>): void {
    import('../modals/wallet-connected-modal.component')
      .then(({ WalletConnectedModalComponent }) => this.modals.tell(WalletConnectedModalComponent, { inputs, closeOn }))
      .catch((error: unknown) => console.warn('[WalletConnect] A modal did not open', error));
  }

  /** The code has expired, or another wallet has used it: no session request waits behind it. */
  private onHandshakeError(): void {
    this.eventLogger.logEvent('wallet-connect_onHandshakeError');
    void this.tryKillCurrentSession({ forceReject: true });
    this.giveUp('handshakeError');
  }

  private onConnectionTimeout(): void {
    this.eventLogger.logEvent('wallet-connect_initSession-timeout');
    void this.tryKillCurrentSession();
    this.giveUp('timeoutError');
  }

  private giveUp(reason: 'handshakeError' | 'timeoutError'): void {
    this.endWaiting({ shutdownCamera: false });
    const text = this.translate.instant(`WalletConnect.${reason}.button`) as string;
    this.toaster.alert({ message: `WalletConnect.${reason}.text`, buttons: [{ text }] });
  }

  private endWaiting(outcome: { shutdownCamera: boolean }): void {
    clearTimeout(this.connectionTimeout);
    this.connectionTimeout = undefined;
    this.onScanProcessed(outcome);
  }
}

/** A dApp that names no chain, or one that the wallet has no node of, gets chain 1. */
async function getStartingChainId(requested: number | null): Promise<number> {
  return requested && (await getProviderOfChain(requested)) ? requested : 1;
}
