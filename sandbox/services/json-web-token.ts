import { randomBytes } from 'node:crypto';

/** A token as the maker gives them out. Nobody but the maker checks the signature, so it is any. */
export function jsonWebToken(claims: object): string {
  const part = (content: object): string => Buffer.from(JSON.stringify(content)).toString('base64url');
  return `${part({ typ: 'JWT', alg: 'HS256' })}.${part(claims)}.${randomBytes(32).toString('base64url')}`;
}
