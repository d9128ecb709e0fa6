import { defer, lastValueFrom, retry, takeUntil } from 'rxjs';
import { endOfSession, endSession, type SignClient } from './end-session';

/** An app waits 5 minutes for an approval, and the library tries for one minute to send it. */
const furtherTries = 4;

/**
 * Keeps the wallet in touch with all connected apps if the relay is out of reach while the user connects one. Returns the
 * topics of the sessions that have ended because the relay never confirmed their approval.
 */
export function keepSessions(sign: SignClient): ReadonlySet<string> {
  const { relayer } = sign.core;
  const unconfirmed = new Set<string>();

  // If it approves a session before the connection is complete, the library no longer listens to the other apps.
  const { approve } = sign;
  sign.approve = async (approval) => {
    if (!relayer.connected || relayer.connecting) await relayer.transportOpen();
    return approve(approval);
  };

  // The library deletes a session if the relay does not confirm its approval, which may still reach the app. So the same
  // approval is sent again, unless the app has left. After the last try, the app is told that the session has ended.
  const publish = relayer.publishCustom.bind(relayer);
  relayer.publishCustom = async (message) => {
    const { sessionTopic } = message.payload as { sessionTopic: string };
    const $left = endOfSession(sign, sessionTopic);
    const $sent = defer(() => publish(message)).pipe(retry(furtherTries), takeUntil($left));
    await lastValueFrom($sent, { defaultValue: undefined }).catch(() => {
      unconfirmed.add(sessionTopic);
      return endSession(sign, sessionTopic);
    });
  };
  return unconfirmed;
}
