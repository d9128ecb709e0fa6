import type { SignClientTypes } from '@walletconnect/types';
import { parseUri } from '@walletconnect/utils';
import { filter, firstValueFrom, fromEvent, merge } from 'rxjs';
import type { WalletConnectClients } from './clients';

/** Rejects if the URI has expired or was used. `asked` resolves once the app behind it asks for something. */
export async function pair({ sign, auth }: WalletConnectClients, uri: string): Promise<{ asked: Promise<unknown> }> {
  const { topic, relay } = parseUri(uri);
  // The library would try an unknown relay for ever, and end a session with the code that names it.
  const isUsable = (relay.protocol ?? 'irn') === 'irn' && !sign.session.keys.includes(topic);
  if (!isUsable) throw new Error('This is no code. Please try again with a new connection URI');
  const $proposal = fromEvent<SignClientTypes.EventArguments['session_proposal']>(sign.events, 'session_proposal');
  const $signIn = fromEvent<{ topic: string }>(auth.events, 'auth_request');
  const $asked = merge(
    $proposal.pipe(filter(({ params }) => params.pairingTopic === topic)),
    $signIn.pipe(filter((request) => request.topic === topic)),
  );
  const asked = firstValueFrom($asked); // listen first: the app may ask while we are still pairing
  await sign.core.pairing.pair({ uri });
  return { asked };
}
