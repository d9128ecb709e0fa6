/*
 * Delegates signing to the jwt service, with a subject that tells a wallet token from a
 * certificate token; the latter carries the certificate's id in `subId`. The link method signs a
 * certificate token and puts it into the URL's `zerlinAccessToken` query parameter.
 */
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { setQueryParameter } from '../../../libs/url.ts';
import { Service } from '../../service.ts';

/** Creates five-minute access tokens, for the wallet or for one of its certificates. */
export class ZerlinAccessTokenCreatorService extends Service<'jwt'> {
  readonly createWalletAccessToken = (): Promise<string> => this.services.jwt.sign({ sub: 'wallet' });

  readonly createCertificateZerlinAccessToken = (certificateId: ZerlinTokenId | null): Promise<string> =>
    this.services.jwt.sign({ sub: 'certificate', subId: certificateId });

  readonly createActionZerlinAccessTokenLink = async (
    url: string,
    certificateId: ZerlinTokenId | null,
  ): Promise<string> =>
    setQueryParameter(url, 'zerlinAccessToken', await this.createCertificateZerlinAccessToken(certificateId));
}
