import { defer, lastValueFrom, retry } from 'rxjs';
import type { WalletConnectClients } from './clients';
import { endSession } from './end-session';

/** An app waits 5 minutes for an approval, and the library tries for one minute to send it. */
const furtherTries = 4;

/** Keeps the wallet in touch with all connected apps if the relay is out of reach while the user connects one. */
export function keepSessions(sign: WalletConnectClients['sign']): void {
  const { relayer } = sign.core;

  // If it approves a session without a connection, the library no longer listens to the other apps.
  const { approve } = sign;
  sign.approve = async (approval) => {
    if (!relayer.connected) await relayer.transportOpen();
    return approve(approval);
  };

  // The library deletes a session if the relay does not confirm its approval, which may still reach the app. So the same
  // approval is sent again. After the last try, the app is told that the session has ended.
  const publish = relayer.publishCustom.bind(relayer);
  relayer.publishCustom = async (message) => {
    const { sessionTopic } = message.payload as { sessionTopic: string };
    const $sent = defer(() => publish(message)).pipe(retry(furtherTries));
    await lastValueFrom($sent).catch(() => endSession(sign, sessionTopic));
  };
}
