import type { SessionTypes } from '@walletconnect/types';
import { getSdkError } from '@walletconnect/utils';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { defer, filter, fromEvent, lastValueFrom, merge, race, retry, timer, type Observable } from 'rxjs';
import type { WalletConnectClients } from './clients';

export type SignClient = WalletConnectClients['sign'];

/** In ms, before the app is told again that its session has ended. */
const longestPause = 30_000;

/** An ended session is kept only to tell the app of its end. */
export const hasEnded = ({ namespaces }: SessionTypes.Struct): boolean => !Object.keys(namespaces).length;

export const liveSessions = ({ session }: SignClient): SessionTypes.Struct[] =>
  session.getAll().filter((each) => !hasEnded(each));

/** The topic of the code by which the app has connected. Old sessions don't tell it. */
export const codeOf = ({ pairingTopic, topic }: SessionTypes.Struct): string => pairingTopic || topic;

/** Emits when a session ends, whoever has ended it. */
export function endOfSession({ events }: SignClient, topic: string): Observable<unknown> {
  const $ended = merge(
    fromEvent<{ topic: string }>(events, 'session_delete'),
    fromEvent<{ topic: string }>(events, 'session_expire'),
  );
  return $ended.pipe(filter((ended) => ended.topic === topic));
}

/** Ends the session at once, also offline, where the library would refuse. It is deleted once the app could be told. */
export async function endSession(sign: SignClient, topic: string): Promise<void> {
  await revoke(sign, topic);
  void tellOfEnd(sign, topic);
}

/** The session then grants nothing, so that the library answers whatever the app still sends. */
export async function revoke(sign: SignClient, topic: string): Promise<void> {
  await sign.session.update(topic, { namespaces: {} });
  sign.events.emit('session_expire', { topic }); // closes its questions
}

/** Ends the sessions of a wallet that another one has replaced: its phrase may be gone. */
export async function endSessionsOfOthers(sign: SignClient, address: string): Promise<void> {
  const accounts = ({ namespaces }: SessionTypes.Struct): string[] =>
    Object.values(namespaces).flatMap((namespace) => namespace.accounts);
  const isOther = (session: SessionTypes.Struct): boolean =>
    !accounts(session).some((account) => isSameAddress(account.split(':').at(-1), address));
  await Promise.all(
    liveSessions(sign)
      .filter(isOther)
      .map(({ topic }) => endSession(sign, topic)),
  );
}

/** Goes on with what an earlier run of the wallet has begun. */
export function resumeEndings(sign: SignClient): void {
  for (const { topic } of sign.session.getAll().filter(hasEnded)) void tellOfEnd(sign, topic);
}

async function tellOfEnd(sign: SignClient, topic: string): Promise<void> {
  const delay = (error: unknown): Observable<unknown> => {
    if (!sign.session.keys.includes(topic)) throw error; // the app has ended it, too
    return race(timer(longestPause), fromEvent(window, 'online'));
  };
  const $told = defer(() => sign.disconnect({ topic, reason: getSdkError('USER_DISCONNECTED') }));
  await lastValueFrom($told.pipe(retry({ delay }))).catch(() => undefined);
}
