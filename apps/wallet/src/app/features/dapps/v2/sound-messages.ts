import type { ICore } from '@walletconnect/types';
import { TYPE_0, decrypt } from '@walletconnect/utils';
import { isLarger } from '@zerlin/zerlinjs/document';
import { isRecord } from '@zerlin/zerlinjs/kit';
import { safeJsonParse } from './safe-json';

/** Honest messages have some ten, and the library's recursive functions bear about 2,000 on a phone. */
const mostLevels = 1000;

/** In characters. The library keeps the name of any method for 30 days; honest ones have some twenty. */
const longestMethod = 100;

/** What the wallet itself asks an app. A response to anything else is dropped. */
const ownRequests = ['wc_sessionSettle', 'wc_sessionDelete', 'wc_pairingPing', 'wc_pairingDelete'];

/**
 * Makes the library read only encrypted, well-formed messages, as only the encryption tells who has sent one. By itself
 * it also reads others, and believes a request about what it knows better, such as the session. All its parts read by
 * `decode`. A refused message ends like one that can't be decrypted: without an answer or an error.
 */
export function readOnlySoundMessages({ crypto, history }: ICore): void {
  const isAwaited = (topic: string, id: number): boolean =>
    history.values.some(
      (asked) => asked.topic === topic && asked.id === id && ownRequests.includes(asked.request.method),
    );
  const readType = crypto.getPayloadType;
  const decode = async (topic: string, encoded: string): Promise<object | undefined> => {
    try {
      if (readType(encoded) !== TYPE_0) return undefined;
      const text = decrypt({ symKey: crypto.keychain.get(topic), encoded });
      return isTooDeep(text) ? undefined : readMessage(safeJsonParse(text), (id) => isAwaited(topic, id));
    } catch {
      return undefined;
    }
  };
  // The pairings ask for the type outside of their `try`: an unreadable message would be an uncaught error.
  Object.assign(crypto, { decode, getPayloadType: () => TYPE_0 });
}

/** Undefined unless it is a request, or a response to one of the wallet's own. */
export function readMessage(message: unknown, isAwaited: (id: number) => boolean): object | undefined {
  if (!isRecord(message) || !isId(message['id'])) return undefined;
  if (!('method' in message)) return isAwaited(message['id']) ? message : undefined;
  if (!isMethod(message['method']) || !isRecord(message['params'])) return undefined;
  const { topic, id, pairingTopic, attestation, encryptedId, ...params } = message['params'];
  if (message['method'] === 'wc_sessionPropose' && !describesApp(params['proposer'])) return undefined;
  return { ...message, params };
}

/** The library would take a text for a topic, and never end the question of any other number. */
const isId = (id: unknown): id is number => Number.isSafeInteger(id) && Number(id) > 0;

const isMethod = (method: unknown): boolean => typeof method === 'string' && method.length <= longestMethod;

/** The library keeps any proposal, and fails to ask about one without a description. What that lacks may be missing. */
const describesApp = (proposer: unknown): boolean => isRecord(proposer) && isRecord(proposer['metadata']);

export const isTooDeep = (json: string): boolean => isLarger(json, Infinity, mostLevels);
