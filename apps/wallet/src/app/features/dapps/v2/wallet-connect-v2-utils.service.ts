import { Injectable, inject } from '@angular/core';
import type { ICore } from '@walletconnect/types';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { AppResume } from '../../../core/native/app-resume';
import { createClients, createCore, type WalletConnectClients } from './clients';
import { codeOf, endSession, endSessionsOfOthers, liveSessions } from './end-session';
import type { Peer } from './peer';
import { SenderSites } from './sender-sites.service';
import { VerifiedSitesService, type VerifiedSite } from './verified-sites.service';

/** Owns the clients of WalletConnect 2. Only the lazy part of the app may import this file: it brings the library. */
@Injectable({ providedIn: 'root' })
export class WalletConnectV2Utils {
  private readonly app = inject(AppResume);
  private readonly senderSites = inject(SenderSites);
  private readonly verifiedSites = inject(VerifiedSitesService);
  private readonly zerlin = inject(ZerlinService);
  private core?: ICore;
  private clients?: Promise<WalletConnectClients>;

  /** Its pairings can be read, and URIs be paired, once `getClient` has started it. */
  getCore(): ICore {
    return (this.core ??= createCore(this.senderSites.resolve, this.app.$resume));
  }

  getClient(): Promise<WalletConnectClients> {
    return (this.clients ??= this.startClients().catch((error: unknown) => {
      this.clients = undefined; // the next call tries again
      throw error;
    }));
  }

  private async startClients(): Promise<WalletConnectClients> {
    const clients = await createClients(this.getCore());
    // Also at each start: the app may have been closed right after an import.
    this.zerlin.$address.subscribe((address) => void endSessionsOfOthers(clients.sign, address));
    return clients;
  }

  approveEIP155Request({ id }: { id: number }, result: string) {
    return { id, jsonrpc: '2.0', result };
  }

  rejectEIP155Request({ id }: { id: number }, { message }: { message: string }) {
    return { id, jsonrpc: '2.0', error: { code: -32_000, message } };
  }

  /** Ends all that an app has opened by its code, whose topic this is. */
  async disconnect(code: string): Promise<void> {
    const { sign } = await this.getClient();
    const sessions = liveSessions(sign).filter((session) => codeOf(session) === code);
    await Promise.all(sessions.map(({ topic }) => endSession(sign, topic)));
    const { pairing } = sign.core;
    if (pairing.pairings.keys.includes(code)) await pairing.disconnect({ topic: code });
  }

  /** Names the wallet in sign-in messages. */
  async getIss(): Promise<string> {
    return `did:pkh:eip155:1:${await this.zerlin.waitForAddress()}`;
  }

  /** The app's site, if it is on the maker's list. */
  async verifiedSiteOf({ site }: Peer): Promise<VerifiedSite | undefined> {
    if (!site) return undefined;
    const verified = await this.verifiedSites.list();
    return verified.find((entry) => entry.url.replaceAll('/', '') === site);
  }
}
