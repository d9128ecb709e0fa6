import { AuthClient } from '@walletconnect/auth-client';
import { Core } from '@walletconnect/core';
import { SignClient } from '@walletconnect/sign-client';
import type { ICore } from '@walletconnect/types';
import type { Observable } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { limitRights } from './app-rights';
import { keepSessions } from './approved-sessions';
import { resumeEndings } from './end-session';
import { connectAnew } from './new-connections';
import { acknowledgeOnceStored } from './received-messages';
import type { SenderSites } from './sender-sites.service';
import { SessionStore } from './session-store';
import { keepNoContents, readOnce } from './short-memory';
import { readOnlySoundMessages } from './sound-messages';

const { projectId, metadata } = environment.walletConnectV2;

/** The library must log nothing: its log would quote what apps send. What fails also rejects. */
const logger = 'silent';

/** The relay is the only host that it calls. `resolve` tells from which site a message came. */
export function createCore(resolve: SenderSites['resolve'], $return: Observable<unknown>): ICore {
  const relayUrl = environment.connectedApps.relay;
  const core = new Core({ projectId, relayUrl, storage: new SessionStore(), telemetryEnabled: false, logger });
  Object.assign(core.verify, { resolve });
  readOnlySoundMessages(core);
  keepNoContents(core);
  acknowledgeOnceStored(core);
  connectAnew(core, $return);
  return core;
}

/** Both protocols of WalletConnect 2: sessions with their requests, and the older requests to sign in. */
export type WalletConnectClients = Awaited<ReturnType<typeof createClients>>;

/** Listen at once: a request that the relay has kept may come first, and the client emits it only once. */
export async function createClients(core: ICore) {
  const auth = await AuthClient.init({
    core,
    projectId,
    metadata: { ...metadata, icons: [...metadata.icons] },
    ...{ logger }, // its type does not know it
  });
  const sign = await SignClient.init({
    core,
    logger,
    metadata: { ...auth.metadata, url: '' }, // it takes no URL but the page's
    signConfig: { disableRequestQueue: true }, // one unanswered request would hold back those of all apps
  });
  sign.metadata.url = metadata.url;
  const unconfirmed = keepSessions(sign);
  limitRights({ sign, auth });
  readOnce(sign);
  resumeEndings(sign);
  return { sign, auth, unconfirmed };
}
