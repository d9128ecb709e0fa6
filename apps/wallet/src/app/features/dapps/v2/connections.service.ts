import { Injectable, inject } from '@angular/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { endSession, liveSessions } from './end-session';
import { siteLine } from '../modals/site';
import { readPeer, websiteOf } from './peer';
import { WalletConnectV2Utils } from './wallet-connect-v2-utils.service';

/** How long the other side has to answer a ping. */
const pingTimeout = 30_000;

/** A session with an app. */
export interface Session {
  topic: string;
  /** In seconds since 1970. */
  expiry: number;
  /** Absent if the app does not say who it is. */
  app?: ReturnType<typeof siteLine>;
}

/** What a scanned code has opened: the app can propose sessions by it. */
export interface Pairing extends Session {
  active: boolean;
}

/** Lists, pings and deletes what the wallet keeps of the apps that speak WalletConnect 2. */
@Injectable({ providedIn: 'root' })
export class ConnectionsService {
  private readonly utils = inject(WalletConnectV2Utils);

  /** Throws unless the client was started. */
  pairings(): Pairing[] {
    const pairings = this.utils.getCore().pairing.getPairings();
    return pairings.map(({ topic, expiry, active, peerMetadata }) => ({
      topic,
      expiry,
      active,
      app: appIn(peerMetadata),
    }));
  }

  /** Starts the client if need be. */
  async sessions(): Promise<Session[]> {
    const { sign } = await this.utils.getClient();
    return liveSessions(sign).map(({ topic, expiry, peer }) => ({ topic, expiry, app: appIn(peer.metadata) }));
  }

  async pingPairing(topic: string): Promise<void> {
    await withTimeout(pingTimeout, this.utils.getCore().pairing.ping({ topic }));
  }

  async deletePairing(topic: string): Promise<void> {
    await this.utils.getCore().pairing.disconnect({ topic });
  }

  async deleteSession(topic: string): Promise<void> {
    const { sign } = await this.utils.getClient();
    await endSession(sign, topic);
  }
}

function appIn(metadata: unknown): Session['app'] {
  const peer = readPeer({ metadata });
  const line = siteLine(websiteOf(peer), false, peer.name);
  return line?.verbatim ? line : undefined; // otherwise it says "Unknown app"
}
