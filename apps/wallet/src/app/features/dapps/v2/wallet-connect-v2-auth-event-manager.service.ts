import { Injectable } from '@angular/core';
import type { AuthClientTypes } from '@walletconnect/auth-client';
import { getSdkError } from '@walletconnect/utils';
import { filter, fromEvent, merge, type Observable } from 'rxjs';
import { addressMismatch } from '../signing/signer';
import { readPeer } from './peer';
import { SupportedChain } from './session-terms';
import { WalletConnectV2EventManager, reasonOf, untilDelivered } from './wallet-connect-v2-event-manager';

export type AuthRequest = AuthClientTypes.EventArguments['auth_request'];

/** Answers the apps to which the user can sign in with the wallet. */
@Injectable({ providedIn: 'root' })
export class WalletConnectV2AuthEventManager extends WalletConnectV2EventManager {
  async handleAuthRequestEvent({ id, topic, params }: AuthRequest): Promise<void> {
    const { auth } = await this.utils.getClient();
    const { cacaoPayload, requester } = params;
    const peer = readPeer(requester); // this library does not read from which site the request came
    let approved = false;
    try {
      this.checkPairing(topic);
      const iss = await this.utils.getIss();
      const message = auth.formatMessage(cacaoPayload, iss);
      const $ended = this.endOfPairing(topic);
      const asker = { peer, code: topic, $ended };
      approved = await this.modalService.askToSignIn(asker, message);
      if (approved) {
        const s = await this.prepareRequestHandler(SupportedChain.ETHEREUM, async () => {
          this.checkPairing(topic);
          if ((await this.utils.getIss()) !== iss) throw new Error(addressMismatch);
          return this.requestHandler.signPersonalMessage(message);
        });
        const respond = () => auth.respond({ id, signature: { s, t: 'eip191' } }, iss);
        await this.modals.tellWhileUnconfirmed(untilDelivered(respond, () => this.isPaired(topic), $ended));
      } else {
        await auth.respond({ id, error: getSdkError('USER_REJECTED') }, iss);
      }
    } catch (error) {
      console.warn('[WCV2] The user was not signed in', error);
      if (approved) void this.modalService.tellFailure(peer, error);
      const answer = { id, error: { ...getSdkError('USER_REJECTED'), message: reasonOf(error) } };
      await auth.respond(answer, '').catch((failure: unknown) => console.warn('[WCV2] An app got no answer', failure));
    }
    // The client keeps each request as pending, also an answered one.
    await auth.requests.delete(id, getSdkError('USER_DISCONNECTED'));
  }

  /** The app can't take an answer without its pairing. */
  private checkPairing(topic: string): void {
    if (!this.isPaired(topic)) throw new Error('The request has expired');
  }

  private isPaired(topic: string): boolean {
    return this.utils.getCore().pairing.pairings.keys.includes(topic);
  }

  private endOfPairing(topic: string): Observable<unknown> {
    const { events } = this.utils.getCore().pairing;
    const $ended = merge(
      fromEvent<{ topic: string }>(events, 'pairing_delete'),
      fromEvent<{ topic: string }>(events, 'pairing_expire'),
    );
    return $ended.pipe(filter((ended) => ended.topic === topic));
  }
}
