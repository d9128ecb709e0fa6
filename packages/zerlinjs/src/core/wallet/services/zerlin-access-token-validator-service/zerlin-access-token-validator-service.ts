import type { DecodedAccessToken } from '../../../../models/access-token.ts';
import { Service } from '../../service.ts';

/** Verifies access tokens. */
export class ZerlinAccessTokenValidatorService extends Service<'jwt' | 'proxy'> {
  /** Decodes a token without verifying it. */
  readonly decodeZerlinAccessToken = (token: string): DecodedAccessToken => this.services.jwt.decode(token);

  /** Whether the wallet that the token names has signed it; this says nothing about certificates. */
  readonly isZerlinAccessTokenValid = async (token: string): Promise<boolean> =>
    this.services.jwt.isValidJWT(token, this.decodeZerlinAccessToken(token).payload.iss);

  readonly getZerlinAccessTokenJWT = async (token: string): Promise<DecodedAccessToken> => {
    if (!(await this.isZerlinAccessTokenValid(token))) throw new Error('zerlin access token not vald');
    return this.decodeZerlinAccessToken(token);
  };

  /** Whether the current owner of the token's certificate has signed it. */
  readonly isCertificateZerlinAccessTokenValid = async (token: string): Promise<boolean> => {
    const { subId } = this.decodeZerlinAccessToken(token).payload;
    const owner = await this.services.proxy.ownerOf(subId!).catch(() => '');
    return this.services.jwt.isValidJWT(token, owner);
  };
}
