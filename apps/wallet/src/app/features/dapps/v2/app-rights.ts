import { runInQueue } from '@zerlin/zerlinjs/promise';
import type { WalletConnectClients } from './clients';

interface Request {
  topic: string;
  payload: { id: number; method: string };
}

interface Engine {
  isValidConnect(proposal: object): Promise<void>;
  processRequest(request: Request): Promise<void>;
}

interface SignInEngine {
  onRelayEventRequest(request: Request): Promise<void>;
}

/** What an app may do in its session. The library would also let it open or change one, which is not its right. */
const sessionMethods = ['wc_sessionRequest', 'wc_sessionPing', 'wc_sessionExtend', 'wc_sessionDelete'];

/**
 * Keeps from the library what an app has no right to, or what would do harm. On the topic of a code, an app can only
 * propose a session or ask to sign in: the end of a session there would stop the queue that all apps share.
 */
export function limitRights({ sign, auth }: WalletConnectClients): void {
  const { core, session, proposal, pendingRequest } = sign;
  // The library answers the last message with an id. But the user has agreed to the first one, which may have another
  // sender.
  const isAsked = ({ payload: { id } }: Request): boolean =>
    [proposal, pendingRequest, auth.requests].some(({ keys }) => keys.includes(id));

  const engine = sign.engine as unknown as Engine;
  const { isValidConnect, processRequest } = engine;
  // The library doesn't await it: a malformed proposal would be an uncaught error.
  engine.isValidConnect = (proposal) => isValidConnect(proposal).catch(() => undefined);
  engine.processRequest = async (request) => {
    const { topic, payload } = request;
    const isAllowed =
      payload.method === 'wc_sessionPropose'
        ? core.pairing.pairings.keys.includes(topic)
        : sessionMethods.includes(payload.method) && session.keys.includes(topic);
    if (!isAllowed || isAsked(request)) return;
    const done = processRequest(request);
    // An answer to a ping waits for the relay, and the requests of all apps would wait with it.
    if (payload.method === 'wc_sessionPing') done.catch(() => undefined);
    else await done;
  };

  const signInEngine = auth.engine as unknown as SignInEngine;
  const { onRelayEventRequest } = signInEngine;
  signInEngine.onRelayEventRequest = (request) =>
    runInQueue(auth, async () => {
      if (!isAsked(request)) await onRelayEventRequest(request);
    });
}
