import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { ICore } from '@walletconnect/types';
import { serverClock } from '@zerlin/zerlinjs/clock';
import * as v from 'valibot';
import { environment } from '../../../../environments/environment';
import { fromBase64 } from '../../../core/helpers/from-base64';
import { fetchReply } from '../../../core/platform/requests';

/** In ms: an app's question waits for the key. */
const timeLimit = 3000;
/** In ms. A failure is kept, too, or a server that is down would hold back each question. */
const keptFor = 10 * 60_000;

const text = v.string();
const Key = v.object({ publicKey: v.object({ kty: text, crv: text, x: text, y: text }) });

/** `id` is the hash of the encrypted message, `exp` is in seconds. */
const Claims = v.pipe(
  text,
  v.parseJson(),
  v.object({ id: text, exp: v.number(), origin: text, isScam: v.nullish(v.boolean(), false), isVerified: v.boolean() }),
);

type Resolve = ICore['verify']['resolve'];

/**
 * Tells from which site an app has sent a message. The relay delivers it with a token that WalletConnect has signed for
 * that site. Only the key is fetched, whereas the library would ask a server about each message.
 */
@Injectable({ providedIn: 'root' })
export class SenderSites {
  private readonly http = inject(HttpClient);
  private key?: Promise<CryptoKey>;

  /** Undefined if nobody knows. The library takes a failure for that, too. */
  readonly resolve = async ({ attestationId: token, encryptedId }: Parameters<Resolve>[0]) => {
    const [header, claims, signature] = token?.split('.') ?? [];
    if (!claims || !signature) return undefined;
    const signed = new TextEncoder().encode(`${header}.${claims}`);
    const algorithm = { name: 'ECDSA', hash: 'SHA-256' };
    if (!(await crypto.subtle.verify(algorithm, await this.readKey(), bytesOf(signature), signed))) return undefined;

    const { id, exp, ...site } = v.parse(Claims, new TextDecoder().decode(bytesOf(claims)));
    return id === encryptedId && exp * 1000 > serverClock.now() && site.isVerified ? site : undefined;
  };

  private readKey(): Promise<CryptoKey> {
    if (!this.key) setTimeout(() => (this.key = undefined), keptFor);
    return (this.key ??= this.fetchKey());
  }

  private async fetchKey(): Promise<CryptoKey> {
    const request = this.http.get(environment.connectedApps.siteKey, { timeout: timeLimit });
    const { publicKey } = await fetchReply(Key, request);
    return crypto.subtle.importKey('jwk', publicKey, { name: 'ECDSA', namedCurve: 'P-256' }, false, ['verify']);
  }
}

const bytesOf = (base64Url: string) => fromBase64(base64Url.replaceAll('-', '+').replaceAll('_', '/'));
