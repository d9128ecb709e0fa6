/*
 * Checks which signed requests senderOf accepts, and the reason with which it refuses others. Each
 * case gets its tokens from authorize, has sign wrap them in a request, and passes that to
 * senderOf. Of the three keys, wallet issues the tokens, proxy signs the requests, and other plays
 * a stranger.
 */
import { privateKeyToAccount } from 'viem/accounts';
import { expect, it } from 'vitest';
import { accountOf } from '../chain/accounts.ts';
import { senderOf } from './room-request.ts';

const [wallet, proxy, other] = ['wallet', 'proxy', 'other'].map((name) => accountOf(name));
const hour = 60 * 60 * 1000;

const signAs = ({ privateKey } = proxy!, message: string) => privateKeyToAccount(privateKey).signMessage({ message });

/**
 * The defaults make a valid token, so a case overrides just the property it wants to break. exp is
 * in milliseconds, so 1 is long past.
 */
async function authorize({ signer = wallet!, sub = proxy!.address, exp = Date.now() + hour } = {}): Promise<string> {
  const part = (content: object): string => Buffer.from(JSON.stringify(content)).toString('base64');
  // iss stays the wallet whoever signs, so passing other as the signer makes a forgery.
  const text = `${part({ typ: 'JWT', alg: 'ETH' })}.${part({ iss: wallet!.address, exp, sub, iat: Date.now() })}`;
  return `${text}.${await signAs(signer, text)}`;
}

async function sign(authorizations: string[], signer = proxy!) {
  const params = { roomId: '1', authorizations, nonce: String(Date.now()) };
  // senderOf removes signature and serializes the rest again, so the members must keep the order
  // in which they were signed.
  return { ...params, signature: await signAs(signer, JSON.stringify(params)) };
}

it('The servers of the rooms take a request for that of the wallet that authorized its key', async () => {
  expect(await senderOf(await sign([await authorize()]))).toBe(wallet!.address);
});

it.each([
  ['without an authorization', () => sign([]), 'No wallet'],
  ['signed by a key that is not authorized', async () => sign([await authorize()], other), 'another key'],
  ['changed on its way', async () => ({ ...(await sign([await authorize()])), roomId: '2' }), 'another key'],
  [
    'with an authorization for another key',
    async () => sign([await authorize({ sub: other!.address })]),
    'another key',
  ],
  ['with an authorization that has run out', async () => sign([await authorize({ exp: 1 })]), 'not valid now'],
  ['with a forged authorization', async () => sign([await authorize({ signer: other! })]), 'not signed by its issuer'],
])('They refuse a request %s', async (_, request, reason) => {
  await expect(request().then(senderOf)).rejects.toThrow(reason);
});
