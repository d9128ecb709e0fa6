import { serverClock } from '@zerlin/zerlinjs/clock';
import { JWTGeneric, isRecord } from '@zerlin/zerlinjs/kit';
import { isAddress } from 'viem';
import { textOfBytes } from '../modals/readable-text';

const minute = 60_000;
/** The validity that the SDKs give their tokens, in ms. */
const accessToken = 5 * minute;
const roomsAuthorization = 7 * 24 * 60 * minute;
/** The clocks of the page and of the wallet differ. */
const tolerance = minute;

/**
 * With a signature, some messages are tokens that let others act for the wallet. Gives the end of such a token, in ms,
 * and undefined for any other message. Throws for a token that would last longer than the SDKs' own.
 */
export function endOfToken(message: string): number | undefined {
  const payload = payloadOf(textOfBytes(message));
  if (!payload) return undefined;
  const { exp } = payload;
  const now = serverClock.now();
  const longest = (isRoomsAuthorization(payload) ? roomsAuthorization : accessToken) + tolerance;
  // Without an end, or with one that is no number, a token holds for ever.
  if (typeof exp !== 'number' || !exp || exp > now + longest) throw new Error('This token would be valid for too long');
  return exp < now ? undefined : exp;
}

/**
 * Reads as leniently as any server that checks the token. The signature will be its third part. Before the payload there
 * may be any text, and some decoders ignore what follows an equals sign: a sign-in message can be a token, too.
 */
function payloadOf(text: string): Record<string, unknown> | undefined {
  const [, encoded, ...others] = text.split('.', 3);
  if (!encoded || others.length) return undefined;
  try {
    const payload = JWTGeneric.fromBase64JSONParse(encoded.split('=')[0]!);
    return isRecord(payload) ? payload : undefined;
  } catch {
    return undefined;
  }
}

/** Other members could make it an access token, too. */
const isRoomsAuthorization = ({ iss, exp, sub, iat, nbf, ...others }: Record<string, unknown>): boolean =>
  typeof sub === 'string' && isAddress(sub) && !Object.keys(others).length;
