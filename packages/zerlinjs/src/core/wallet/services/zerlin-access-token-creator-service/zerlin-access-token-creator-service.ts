import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { setQueryParameter } from '../../../libs/url.ts';
import { Service } from '../../service.ts';

/** Tokens by which the wallet speaks for itself, or for one of its certificates, for five minutes. */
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
