import { HttpClient, HttpErrorResponse } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinWallet } from '@zerlin/zerlinjs';
import { catchError, defer, map, switchMap, throwError, type Observable } from 'rxjs';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import { AuthJWTService } from '../../core/account/auth-jwt.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { isWebAddress, parseUrl } from '../../core/helpers/parse-url';
import { withSoundEscapes } from '../../core/helpers/sound-escapes';
import { isOutage } from '../../core/platform/failures';
import { fetchBoundedText, parseReply } from '../../core/platform/requests';
import { isLinkValid, type DeepLinkObject } from './deep-link-object';
import { getChainFromWhitelabelHostname } from './whitelabel-hosts';

const PartnerReply = v.looseObject({
  method: v.string(),
  certificateId: v.union([v.number(), v.string()]),
  passphrase: v.string(),
  deeplink: v.string(),
});
const DispatcherReply = v.looseObject({ deeplink: v.pipe(v.string(), v.nonEmpty()) });

/** Shorter than the default, because up to three servers are asked in turn while the user waits. */
const timeout = 10_000;

/** In bytes. A scanned address may just as well be that of a film. */
const longestReply = 16_384;

/** Finds the certificate link in a text, or behind it on a server. */
@Injectable({ providedIn: 'root' })
export class HandleCertificateLinkService {
  private readonly authJwt = inject(AuthJWTService);
  private readonly http = inject(HttpClient);
  private readonly zerlin = inject(ZerlinService);

  /** Reads the text itself; else asks the server that it names; else asks the maker's resolver of partner links. */
  transformAnyLinkIntoDeepLinkObject(link: string): Observable<DeepLinkObject> {
    return this.withWallet((wallet) =>
      defer(async () => {
        const linkObject = readLink(wallet, link);
        if (!isLinkValid(linkObject)) throw new Error('This is no certificate link');
        return linkObject;
      }).pipe(
        catchError(() => this.tryRedirectToNFT(link)),
        catchError((failure: unknown) =>
          this.tryHandlePartnerLink(link).pipe(
            catchError((refusal: unknown) => throwError(() => (isServerDown(failure) ? failure : refusal))),
          ),
        ),
      ),
    );
  }

  /** A brand's redirect link answers with a certificate link, to a wallet that shows an access token. */
  tryRedirectToNFT(url: string): Observable<DeepLinkObject> {
    const address = parseUrl(url);
    // A relative text would fetch the app's own index page.
    if (!isWebAddress(address)) return throwError(() => new Error('This is no web address'));
    return this.withWallet((wallet) =>
      defer(() => wallet.methods.createActionZerlinAccessTokenLink(address.href, -1)).pipe(
        switchMap((withToken) => fetchBoundedText(this.http, withToken, { longestReply, timeout })),
        map((reply) => readLink(wallet, reply.trim())),
      ),
    );
  }

  tryHandlePartnerLink(link: string): Observable<DeepLinkObject> {
    return this.walletAccessToken().pipe(
      switchMap((token) =>
        this.http.post(environment.partnersLinks, { link }, { headers: { Authorization: `Bearer ${token}` }, timeout }),
      ),
      map((reply) => parseReply(PartnerReply, reply)),
    );
  }

  /** Reads a certificate link, with the network of its host if that is known. */
  tryReadLink(link: string): Observable<DeepLinkObject> {
    return this.withWallet(async (wallet) => {
      const { deeplink, ...linkObject } = readLink(wallet, link);
      const network = networkOfHost(wallet, parseUrl(link)?.hostname);
      return { ...linkObject, ...(network && { network }) };
    });
  }

  /** Emits the link that a dispatcher gives for one of its own. Any other host is sent nothing. */
  tryDispatchLink(url: string): Observable<string> {
    if (!this.isDispatcherLink(url)) return throwError(() => new Error('Scan.notReadable'));
    return this.walletAccessToken().pipe(
      // The dispatcher gets the failure code in place of a JWT, and decides itself.
      switchMap((token) => this.authJwt.authJwtGetter(token, environment.network).catch(() => 'SOMETHING_FAILED')),
      switchMap((jwt) => this.http.get(new URL(url).href, { headers: { Authorization: jwt }, timeout })),
      map((reply) => parseReply(DispatcherReply, reply).deeplink),
    );
  }

  isDispatcherLink(url: string): boolean {
    const address = parseUrl(url);
    return isWebAddress(address) && environment.dispatcherHosts.includes(address.hostname);
  }

  private walletAccessToken(): Observable<string> {
    return this.withWallet((wallet) => wallet.methods.createWalletAccessToken());
  }

  private withWallet<T>(step: (wallet: ZerlinWallet) => Observable<T> | Promise<T>): Observable<T> {
    return defer(() => this.zerlin.waitForWallet()).pipe(switchMap(step));
  }
}

/**
 * Whether the failure of a scanned address counts although the maker's resolver does not know it either. A lost
 * connection does not: any site that has nothing to do with the wallet looks like that, as the browser hides its
 * answer (CORS).
 */
function isServerDown(error: unknown): boolean {
  if (!(error instanceof HttpErrorResponse) || error.status) return isOutage(error);
  // A timeout: an iPhone calls it an AbortError, others a TimeoutError. A lost connection is a TypeError.
  return error.error instanceof DOMException;
}

/** Phones escape "é" and blanks in a link. Any other escape can be a part of the passphrase, which brands choose. */
const escapedLetters = /(%(20|[89a-f][\da-f]))+/gi;

const readLink = (wallet: ZerlinWallet, link: string): DeepLinkObject => ({
  ...wallet.utils.readLink(
    link.replace(escapedLetters, (letters) => decodeURIComponent(withSoundEscapes(letters))),
    false,
  ),
  deeplink: link,
});

function networkOfHost(wallet: ZerlinWallet, hostname?: string): Network | undefined {
  if (hostname === undefined) return undefined;
  return wallet.utils.findChainFromHostname(hostname) ?? getChainFromWhitelabelHostname(hostname) ?? undefined;
}
