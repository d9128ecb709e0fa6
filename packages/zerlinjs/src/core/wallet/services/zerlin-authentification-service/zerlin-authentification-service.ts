import type { Signature } from '../../../../models/signature.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { Service } from '../../service.ts';
import { replayGuard } from './replay-guard.ts';

/** The credentials sent with a read request to an issuer's server. */
export type Authentification = Signature | { bearer: string; jwt: string };

export interface LinkParameters {
  certificateId: ZerlinTokenId;
  /** The passphrase of a link, or the whole token. */
  authentification?: string;
  type: 'passphrase' | 'zerlinAccessToken';
}

/** Builds the credentials for reading content, from an access token, a passphrase or the wallet's own key. */
export class ZerlinAuthentificationService extends Service<
  'jwt' | 'utils' | 'configuration' | 'details' | 'identities' | 'wallet'
> {
  /** Await it before the wallet's own key signs a read. */
  readonly assertNoReplay = replayGuard(this.services);

  readonly generateAuthentificationHeader = async (
    certificateId: ZerlinTokenId,
    authenticator?: string,
  ): Promise<Authentification> => {
    const { utils, configuration } = this.services;
    if (!authenticator) {
      await this.assertNoReplay({ certificateId });
      return utils.signProofForRpc(certificateId);
    }
    if (this.isZerlinAccessToken(authenticator)) return { bearer: authenticator, jwt: authenticator };
    const { privateKey } = configuration.walletFactory().fromPassPhrase(authenticator);
    return utils.signProofForRpc(certificateId, privateKey);
  };

  /** Parses a certificate link or an access token. The token is not verified. */
  readonly extractParametersFromZerlinLink = (link: string, checkChain = true): LinkParameters => {
    const certificate = this.certificateOfToken(link);
    if (certificate) return { ...certificate, authentification: link, type: 'zerlinAccessToken' };

    const { certificateId, passphrase } = this.services.utils.readLink(link, checkChain);
    if (!certificateId) throw new Error('This is not an zerlinLink');
    return { certificateId, authentification: passphrase, type: 'passphrase' };
  };

  /** Whether the text is a well-formed token, regardless of its expiry and signer. */
  readonly isZerlinAccessToken = (text: string): boolean => {
    try {
      this.services.jwt.isValidJWT(text, 'nobody');
      return true;
    } catch {
      return false;
    }
  };

  readonly isBlockchainPassphrase = (text: string): boolean => !this.isZerlinAccessToken(text);

  private certificateOfToken(text: string): Pick<LinkParameters, 'certificateId'> | undefined {
    try {
      return { certificateId: this.services.jwt.decode(text).payload.subId! };
    } catch {
      return undefined;
    }
  }
}
