import type { CertificateLink } from '../../../../models/link.ts';
import type { ProofCheckResult } from '../../../../models/proof.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { setQueryParameter, simplifiedParsedURL } from '../../../libs/url.ts';
import { askAgain } from '../../../libs/promise/ask-again.ts';
import { serverClock } from '../../../libs/server-clock.ts';
import { Service } from '../../service.ts';
import { accessType, setPassphrase, type AccessType } from '../certificate-service/claim-and-transfer.ts';
import {
  isPassphraseCurrent,
  isPassphraseReplaced,
  isProofValid,
  isProofValidSince,
  type PassphrasePurpose,
} from './passphrase-proof.ts';

export interface AuthURLRequest {
  type: 'proof' | 'zerlinAccessToken';
  certificateId: ZerlinTokenId;
  /** The third party's URL, to which the proof is added. */
  url: string;
}

/**
 * Proofs of ownership for third parties: a link whose passphrase the owner registered on the chain, or an access
 * token that the owner signed. Either can be added to a third party's URL as a query parameter.
 */
export class CertificateProofService extends Service<
  | 'contracts'
  | 'configuration'
  | 'wallet'
  | 'utils'
  | 'chain'
  | 'ownChanges'
  | 'pastEvents'
  | 'accessTokenValidator'
  | 'accessTokenCreator'
> {
  readonly setPassphrase = (certificateId: ZerlinTokenId, passphrase: string, type: AccessType) =>
    setPassphrase(this.services, certificateId, passphrase, type);

  readonly isProofValid = (certificateId: ZerlinTokenId, passphrase: string, type: AccessType): Promise<boolean> =>
    isProofValid(this.services, certificateId, passphrase, type);

  readonly isProofValidSince = (
    certificateId: ZerlinTokenId,
    passphrase: string,
    type: AccessType,
  ): Promise<ProofCheckResult> => isProofValidSince(this.services, certificateId, passphrase, type);

  /** Whether this wallet owns the certificate and the passphrase still serves its purpose. Rejects if not known. */
  readonly isPassphraseCurrent = (
    certificateId: ZerlinTokenId,
    passphrase: string,
    purpose: PassphrasePurpose,
  ): Promise<boolean> => isPassphraseCurrent(this.services, certificateId, passphrase, purpose);

  /** Whether the owner has lately registered this passphrase, and then a newer one in its place. Rejects if not known. */
  readonly isPassphraseReplaced = (
    certificateId: ZerlinTokenId,
    passphrase: string,
    purpose: PassphrasePurpose,
  ): Promise<boolean> => isPassphraseReplaced(this.services, certificateId, passphrase, purpose);

  readonly createCertificateProofLink = async (
    certificateId: ZerlinTokenId,
    passphrase?: string,
    customDeeplink?: string,
  ): Promise<CertificateLink> => {
    const { utils } = this.services;
    const proof = passphrase || utils.createPassphrase();
    await this.setPassphrase(certificateId, proof, accessType.proof);
    return utils.createLink(certificateId, proof, customDeeplink, 'proof');
  };

  readonly createActionProofLink = async (
    url: string,
    certificateId: ZerlinTokenId,
    passphrase?: string,
  ): Promise<string> => {
    const { link } = await this.createCertificateProofLink(certificateId, passphrase);
    return setQueryParameter(url, 'proofLink', link);
  };

  readonly createAuthURL = ({ type, certificateId, url }: AuthURLRequest): Promise<string> => {
    switch (type) {
      case 'proof':
        return this.createActionProofLink(url, certificateId);
      case 'zerlinAccessToken':
        return this.services.accessTokenCreator.createActionZerlinAccessTokenLink(url, certificateId);
      default:
        throw new Error(`this type ${String(type)} is not supported`);
    }
  };

  readonly isAuthURL = async (url: string): Promise<ProofCheckResult | undefined> => {
    const proofLink = /(?:^\?|&)proofLink=([^&]*)/.exec(simplifiedParsedURL(url)?.search ?? '')?.[1];
    const token = new URL(url).searchParams.get('zerlinAccessToken');
    if (proofLink) return this.isCertificateProofValidFromLink(proofLink);
    if (token) {
      const { subId } = this.services.accessTokenValidator.decodeZerlinAccessToken(token).payload;
      return this.isJwtProofValid(subId!, token);
    }
    throw new Error(`this is not a AuthUrl ${url}`);
  };

  readonly isCertificateProofValidFromLink = async (link: string): Promise<ProofCheckResult | undefined> => {
    const { certificateId, passphrase } = this.services.utils.readLink(decodeURIComponent(link));
    return this.isCertificateProofValid(certificateId, passphrase);
  };

  /** Undefined when neither a passphrase nor a token is given. */
  readonly isCertificateProofValid = async (
    certificateId: ZerlinTokenId,
    passphrase?: string,
    zerlinAccessToken?: string,
  ): Promise<ProofCheckResult | undefined> => {
    if (passphrase) return this.isProofValidSince(certificateId, passphrase, accessType.proof);
    if (zerlinAccessToken) return this.isJwtProofValid(certificateId, zerlinAccessToken);
    return undefined;
  };

  readonly isJwtProofValid = async (certificateId: ZerlinTokenId, token: string): Promise<ProofCheckResult> => {
    const { accessTokenValidator } = this.services;
    const { subId, iat: timestamp, exp } = accessTokenValidator.decodeZerlinAccessToken(token).payload;
    const signedByOwner = await askAgain(
      () => accessTokenValidator.isCertificateZerlinAccessTokenValid(token),
      (isValid) => isValid || exp < serverClock.now(),
    );
    return signedByOwner && subId === certificateId
      ? { isTrue: true, code: 'proof.token.valid', message: 'proof is valid', timestamp, certificateId }
      : {
          isTrue: false,
          code: 'proof.token.dontmatch',
          message: 'token proof does not match or is expired',
          timestamp,
          certificateId,
        };
  };
}
