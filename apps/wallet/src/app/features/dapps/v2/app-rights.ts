import { isExpired } from '@walletconnect/utils';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import type { WalletConnectClients } from './clients';
import { revoke } from './end-session';

interface Request {
  topic: string;
  payload: { id: number; method: string };
}

interface Engine {
  isValidConnect(proposal: object): Promise<void>;
  onRelayEventRequest(request: Request): Promise<void>;
  processRequest(request: Request): Promise<void>;
}

interface SignInEngine {
  onRelayEventRequest(request: Request): Promise<void>;
}

/** What an app may do in its session. The library would also let it open or change one, which is not its right. */
const sessionMethods = ['wc_sessionRequest', 'wc_sessionPing', 'wc_sessionExtend', 'wc_sessionDelete'];

/** Requests that the library carries out only once the relay has answered. */
const awaitingRelay = ['wc_sessionPing', 'wc_sessionDelete'];

/**
 * Keeps from the library what an app has no right to, or what would do harm. On the topic of a code, an app can only
 * propose a session or ask to sign in. Nothing in the queue of all apps waits for the relay, which may never answer.
 */
export function limitRights({ sign, auth }: Pick<WalletConnectClients, 'sign' | 'auth'>): void {
  const { core, session, proposal, pendingRequest } = sign;
  // The library answers the last message with an id. But the user has agreed to the first one, which may have another
  // sender.
  const isAsked = ({ payload: { id } }: Request): boolean =>
    [proposal, pendingRequest, auth.requests].some(({ keys }) => keys.includes(id));

  // The library would first delete an expired session, and wait until the relay has confirmed that.
  const isOpen = (topic: string): boolean => session.getAll({ topic }).some(({ expiry }) => !isExpired(expiry));

  const engine = sign.engine as unknown as Engine;
  const { isValidConnect, processRequest } = engine;
  // The library doesn't await it: a malformed proposal would be an uncaught error.
  engine.isValidConnect = (proposal) => isValidConnect(proposal).catch(() => undefined);
  // The library's own queue counts a request as read before its turn: if the wallet is closed then, it would be lost.
  engine.onRelayEventRequest = (request) =>
    runInQueue(sign, async () => {
      const { topic, payload } = request;
      const isAllowed =
        payload.method === 'wc_sessionPropose'
          ? core.pairing.pairings.keys.includes(topic)
          : sessionMethods.includes(payload.method) && isOpen(topic);
      if (!isAllowed || isAsked(request)) return;
      if (payload.method === 'wc_sessionDelete') await revoke(sign, topic);
      const done = processRequest(request);
      if (awaitingRelay.includes(payload.method)) done.catch(() => undefined);
      else await done;
    });

  const signInEngine = auth.engine as unknown as SignInEngine;
  const { onRelayEventRequest } = signInEngine;
  signInEngine.onRelayEventRequest = (request) =>
    runInQueue(auth, async () => {
      if (!isAsked(request)) await onRelayEventRequest(request);
    });
}
