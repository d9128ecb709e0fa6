import { serverClock } from '@zerlin/zerlinjs/clock';
import { isRecord } from '@zerlin/zerlinjs/kit';
import { isAddress } from 'viem';
import { fromBase64 } from '../../../core/helpers/from-base64';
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
  const latest = Math.max(...payloadsOf(textOfBytes(message)).map(allowedEndOf));
  return latest < serverClock.now() ? undefined : latest;
}

function allowedEndOf(payload: Record<string, unknown>): number {
  const { exp } = payload;
  const longest = (isRoomsAuthorization(payload) ? roomsAuthorization : accessToken) + tolerance;
  // Without an end, or with one that is no number, a token holds for ever.
  if (typeof exp !== 'number' || !exp || exp > serverClock.now() + longest) {
    throw new Error('This token would be valid for too long');
  }
  return exp;
}

/**
 * Reads as leniently as any server that checks the token. The signature will be its third part. Before and behind the
 * payload there may be any text: a sign-in message can be a token, too. Some decoders know the alphabet for URLs, others
 * ignore its two characters.
 */
function payloadsOf(text: string): Record<string, unknown>[] {
  const [, encoded, ...others] = text.split('.', 3);
  if (!encoded || others.length) return [];
  return [encoded.replaceAll('-', '+').replaceAll('_', '/'), encoded].map(objectIn).filter(isRecord);
}

/** Some decoders end at an equals sign, others ignore it. What the former read is the beginning of this. */
function objectIn(encoded: string): unknown {
  const base64 = encoded.replace(/[^a-z\d+/]/gi, '');
  const whole = base64.length % 4 === 1 ? base64.slice(0, -1) : base64; // a single character is no byte
  try {
    return firstObjectIn(new TextDecoder().decode(fromBase64(whole)));
  } catch {
    return undefined;
  }
}

/** The JSON object with which the text begins. */
function firstObjectIn(text: string): unknown {
  let depth = 0;
  for (const { 0: part, index } of text.matchAll(/[{}]|"(?:[^"\\]|\\.)*"?/gs)) {
    if (part === '{') depth++;
    if (part === '}' && --depth <= 0) return JSON.parse(text.slice(0, index + 1));
  }
  return undefined;
}

/** Other members could make it an access token, too. */
const isRoomsAuthorization = ({ iss, exp, sub, iat, nbf, ...others }: Record<string, unknown>): boolean =>
  typeof sub === 'string' && isAddress(sub) && !Object.keys(others).length;
