import { randomBytes } from 'node:crypto';

/** A JWT like the maker's. The signature is random, because the wallet never verifies it. */
export function jsonWebToken(claims: object): string {
  const part = (content: object): string => Buffer.from(JSON.stringify(content)).toString('base64url');
  return `${part({ typ: 'JWT', alg: 'HS256' })}.${part(claims)}.${randomBytes(32).toString('base64url')}`;
}
