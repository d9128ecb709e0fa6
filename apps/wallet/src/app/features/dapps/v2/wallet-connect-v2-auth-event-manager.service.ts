import { Injectable } from '@angular/core';
import type { AuthClientTypes } from '@walletconnect/auth-client';
import { getSdkError } from '@walletconnect/utils';
import { filter, fromEvent, merge, type Observable } from 'rxjs';
import { addressMismatch } from '../signing/wallet-connect-request-handler.service';
import { readPeer } from './peer';
import { SupportedChain } from './session-terms';
import { WalletConnectV2EventManager, reasonOf } from './wallet-connect-v2-event-manager';

type AuthRequest = AuthClientTypes.EventArguments['auth_request'];

/** Answers the apps to which the user can sign in with the wallet. */
@Injectable({ providedIn: 'root' })
export class WalletConnectV2AuthEventManager extends WalletConnectV2EventManager {
  async handleAuthRequestEvent({ id, topic, params }: AuthRequest): Promise<void> {
    const { auth } = await this.utils.getClient();
    const { cacaoPayload, requester } = params;
    const peer = readPeer(requester.metadata);
    let approved = false;
    try {
      const iss = await this.utils.getIss();
      const message = auth.formatMessage(cacaoPayload, iss);
      const asker = { peer, $ended: this.endOfPairing(topic) };
      approved = await this.modalService.askToSignIn(asker, message, cacaoPayload.domain);
      if (!approved) return await this.refuse(id, getSdkError('USER_REJECTED'));

      const s = await this.prepareRequestHandler(SupportedChain.ETHEREUM, async () => {
        if (!this.utils.getCore().pairing.pairings.keys.includes(topic)) throw new Error('The app no longer waits');
        if ((await this.utils.getIss()) !== iss) throw new Error(addressMismatch);
        return this.requestHandler.signPersonalMessage(message);
      });
      await auth.respond({ id, signature: { s, t: 'eip191' } }, iss);
    } catch (error) {
      console.warn('[WCV2] The user was not signed in', error);
      await this.refuse(id, {
        ...getSdkError('USER_REJECTED'),
        message: reasonOf(error),
      });
      if (approved) void this.modalService.tellFailure(peer);
    }
  }

  private async refuse(id: number, error: ReturnType<typeof getSdkError>): Promise<void> {
    const { auth } = await this.utils.getClient();
    try {
      await auth.respond({ id, error }, await this.utils.getIss());
    } catch (failure) {
      console.warn('[WCV2] An app got no answer', failure);
    }
    // The library would ask again if the user scans the same code.
    await auth.requests.delete(id, error);
  }

  /** The app can't take an answer without its pairing. */
  private endOfPairing(topic: string): Observable<unknown> {
    const { events } = this.utils.getCore().pairing;
    const $ended = merge(
      fromEvent<{ topic: string }>(events, 'pairing_delete'),
      fromEvent<{ topic: string }>(events, 'pairing_expire'),
    );
    return $ended.pipe(filter((ended) => ended.topic === topic));
  }
}
