import { Injectable, inject } from '@angular/core';
import { WalletConnectV2AuthEventManager, type AuthRequest } from './wallet-connect-v2-auth-event-manager.service';
import { WalletConnectV2SignEventManager } from './wallet-connect-v2-sign-event-manager.service';
import { WalletConnectV2Utils } from './wallet-connect-v2-utils.service';

/** Lets the wallet answer the apps that speak WalletConnect 2, until it is closed. */
@Injectable({ providedIn: 'root' })
export class WalletConnectV2Init {
  private readonly authEvents = inject(WalletConnectV2AuthEventManager);
  private readonly signEvents = inject(WalletConnectV2SignEventManager);
  private readonly utils = inject(WalletConnectV2Utils);
  private readonly underWay = new Set<number>();
  private initializing?: Promise<void>;

  /** Resolves once the wallet answers. After a failure the next call tries again; otherwise it changes nothing. */
  init(): Promise<void> {
    if (this.initializing) {
      console.warn('WalletConnectV2Service is already initialized');
      return this.initializing;
    }
    this.initializing = this.initClient().catch((error: unknown) => {
      this.initializing = undefined;
      throw error;
    });
    return this.initializing;
  }

  private async initClient(): Promise<void> {
    const { sign, auth } = await this.utils.getClient();
    sign.on('session_proposal', (event) => this.once(event, () => this.signEvents.handleSessionProposalEvent(event)));
    sign.on('session_request', (event) => this.once(event, () => this.signEvents.handleSessionRequestEvent(event)));
    const answerSignIn = (event: AuthRequest): void =>
      void this.once(event, () => this.authEvents.handleAuthRequestEvent(event));
    auth.on('auth_request', answerSignIn);
    for (const { id, pairingTopic: topic, verifyContext, ...params } of Object.values(auth.getPendingRequests())) {
      answerSignIn({ id, topic, params, verifyContext });
    }
  }

  /** The client emits a request again if its code is scanned again. */
  private async once({ id }: { id: number }, answer: () => Promise<void>): Promise<void> {
    if (this.underWay.has(id)) return;
    this.underWay.add(id);
    await answer().finally(() => this.underWay.delete(id));
  }
}
