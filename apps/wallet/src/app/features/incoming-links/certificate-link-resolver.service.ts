import { Injectable, inject } from '@angular/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { catchError, concatMap, defer, filter, switchMap, type Observable } from 'rxjs';
import { isTestNetwork } from '../../../config/chain-types';
import { environment } from '../../../environments/environment';
import { showChainOf } from '../../core/account/show-chain-of';
import { UserService } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { parseUrl } from '../../core/helpers/parse-url';
import { passphraseOfRoute } from '../../core/platform/certificate-route';
import { UnreachableError } from '../../core/platform/failures';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { CertificateReader } from '../certificates/reading/certificate-reader.service';
import { authRedirectOf, mayRedirect } from '../certificates/promised/claim-detour';
import { readParties } from '../certificates/reading/read-parties';
import type { CertificateToRead } from '../certificates/reading/read-certificate';
import { isLinkValid, type DeepLinkObject, type LinkResult } from './deep-link-object';
import { HandleCertificateLinkService } from './handle-certificate-link.service';
import { OtherEditionError } from './link-errors';

/** Handles the link that another link leads to. */
export interface FollowLink {
  redirected(link: string): Observable<LinkResult>;
  dispatched(link: string): Observable<LinkResult>;
}

const existenceTimeout = 10_000;

/** Resolves a text into the link of a certificate that exists. Shows no message: `HandleLinkService` does. */
@Injectable({ providedIn: 'root' })
export class CertificateLinkResolver {
  private readonly eventLogger = inject(EventLoggerService);
  private readonly links = inject(HandleCertificateLinkService);
  private readonly reader = inject(CertificateReader);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  /** Begins to read the certificate of a link that is resolved a little later. Nothing else happens. */
  beginRead(link: string): Observable<void> {
    return this.links.tryReadLink(link).pipe(
      filter((linkObject) => isLinkValid(linkObject) && !!linkObject.network),
      concatMap((linkObject) => this.reader.begin(certificateOf(linkObject))),
    );
  }

  resolve(link: string, follow: FollowLink): Observable<LinkResult> {
    return this.links.transformAnyLinkIntoDeepLinkObject(link).pipe(
      switchMap((linkObject) => {
        if (isLinkValid(linkObject)) return this.check(linkObject.deeplink!, follow);
        this.eventLogger.logEvent('handleLink_linkNotReadable');
        throw new Error('Scan.notReadable');
      }),
      catchError((error: unknown) => {
        if (!this.links.isDispatcherLink(link)) throw error;
        return this.links.tryDispatchLink(link).pipe(switchMap(follow.dispatched));
      }),
    );
  }

  private check(link: string, follow: FollowLink): Observable<LinkResult> {
    return this.links.tryReadLink(link).pipe(
      switchMap((linkObject) => {
        const host = parseUrl(link)?.hostname;
        if (host && !linkObject.network) console.error(`No network is known for the host ${host}`);
        this.eventLogger.logEvent('handleLink_certificateAndVerifyValidity');
        return defer(() => this.getCertificateAndVerifyValidity(linkObject)).pipe(
          switchMap((certificate) => {
            if (mayRedirect(certificate)) throw new UnreachableError();
            const redirect = authRedirectOf(certificate);
            return redirect === undefined ? this.accept(link, linkObject, certificate) : follow.redirected(redirect);
          }),
        );
      }),
    );
  }

  /** Content without `data` passes: the passport reports a wrong passphrase or an issuer's server that is gone. */
  private async getCertificateAndVerifyValidity(linkObject: DeepLinkObject): Promise<CertificateSummary> {
    const wanted = certificateOf(linkObject);
    const certificate = await this.reader.readAhead(wanted).catch(() => {
      throw new UnreachableError();
    });
    const { content, issuer, owner } = certificate;
    if (issuer && !isAuthorizedIssuer(issuer.identity.address)) throw new OtherEditionError();
    if (issuer && owner && content) return certificate;
    throw (await this.isMissing(wanted)) ? new Error('Scan.notExist') : new UnreachableError();
  }

  /**
   * The SDK leaves a part out whatever went wrong, so the chain tells a missing certificate from an outage. An id that is
   * reserved for somebody else may still become one.
   */
  private async isMissing({ network, certificateId }: CertificateToRead): Promise<boolean> {
    try {
      const wallet = await this.zerlin.waitForWallet(network);
      const parties = await withTimeout(existenceTimeout, readParties(wallet, certificateId));
      return !parties.owner || parties.isReservedForWallet;
    } catch {
      return false;
    }
  }

  private async accept(link: string, linkObject: DeepLinkObject, { content }: CertificateSummary): Promise<LinkResult> {
    const { network = 'mainnet' } = linkObject;
    // A look at a test product must not hide the user's own ones. A link without a host says nothing about the chain.
    if (content?.data && parseUrl(link) && !isTestNetwork(network)) await showChainOf(network, this.user);
    return linkObject;
  }
}

/** Throws if the link can't name one. */
function certificateOf({ network = 'mainnet', certificateId, passphrase }: DeepLinkObject): CertificateToRead {
  // An id beyond the safe integers has been rounded, so it would name another certificate.
  if (!Number.isSafeInteger(certificateId) || Number(certificateId) < 0) throw new Error('Scan.notExist');
  return { network, certificateId, passphrase: passphraseOfRoute(passphrase) };
}

function isAuthorizedIssuer(address: string | undefined): boolean {
  const { authorizedIssuers } = environment;
  return !authorizedIssuers.length || authorizedIssuers.some((each) => isSameAddress(each, address));
}
