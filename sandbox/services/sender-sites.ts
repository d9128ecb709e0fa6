import { generateKeyPairSync, sign } from 'node:crypto';
import { Service } from '../server.ts';

const keys = generateKeyPairSync('ec', { namedCurve: 'P-256' });
const part = (content: object): string => Buffer.from(JSON.stringify(content)).toString('base64url');

/** WalletConnect's tokens, which tell from which site an app has sent a message. Apps get them in their page. */
export const senderSites = (): Service =>
  new Service()
    .on('GET', '/key', () => ({ publicKey: keys.publicKey.export({ format: 'jwk' }) }))
    .on('GET', '/token', ({ query }) => {
      const [id, origin] = [query.get('id'), query.get('origin')];
      const exp = Math.floor(Date.now() / 1000) + 3600;
      const signed = `${part({ alg: 'ES256', typ: 'JWT' })}.${part({ id, origin, exp, isScam: null, isVerified: true })}`;
      const signature = sign('sha256', Buffer.from(signed), { key: keys.privateKey, dsaEncoding: 'ieee-p1363' });
      return { token: `${signed}.${signature.toString('base64url')}` };
    });
