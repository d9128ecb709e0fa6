import { Injectable, inject } from '@angular/core';
import { WalletConnectV2AuthEventManager } from './wallet-connect-v2-auth-event-manager.service';
import { WalletConnectV2SignEventManager } from './wallet-connect-v2-sign-event-manager.service';
import { WalletConnectV2Utils } from './wallet-connect-v2-utils.service';

/** Lets the wallet answer the apps that speak WalletConnect 2, until it is closed. */
@Injectable({ providedIn: 'root' })
export class WalletConnectV2Init {
  private readonly authEvents = inject(WalletConnectV2AuthEventManager);
  private readonly signEvents = inject(WalletConnectV2SignEventManager);
  private readonly utils = inject(WalletConnectV2Utils);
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
    sign.on('session_proposal', (proposal) => this.signEvents.handleSessionProposalEvent(proposal));
    sign.on('session_request', (request) => this.signEvents.handleSessionRequestEvent(request));
    auth.on('auth_request', (request) => void this.authEvents.handleAuthRequestEvent(request));
    for (const { id, pairingTopic: topic, ...params } of Object.values(auth.getPendingRequests())) {
      void this.authEvents.handleAuthRequestEvent({ id, topic, params });
    }
  }
}
