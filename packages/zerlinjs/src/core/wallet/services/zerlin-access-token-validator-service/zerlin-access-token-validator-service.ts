import type { DecodedAccessToken } from '../../../../models/access-token.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { isAddress } from '../../../libs/addresses.ts';
import { ifExisting } from '../../../libs/chain-client/node-error.ts';
import { Service } from '../../service.ts';
import { isOnlyReserved } from '../certificate-service/issuer-on-chain.ts';
import { ownerOnChain } from '../certificate-service/owner-on-chain.ts';

/** Verifies access tokens. */
export class ZerlinAccessTokenValidatorService extends Service<'chain' | 'configuration' | 'contracts' | 'jwt'> {
  /** Decodes a token without verifying it. */
  readonly decodeZerlinAccessToken = (token: string): DecodedAccessToken => this.services.jwt.decode(token);

  /**
   * Whether the wallet that the token names has signed it as a login. A token proves who asks and for which certificate:
   * a server must also check that `subId` is the certificate that is read. Wallets show strangers a token for -1, which
   * is no right to read anything. A token whose subject is an address is no login: it authorizes that key in the rooms,
   * where strangers' servers get it too.
   */
  readonly isZerlinAccessTokenValid = async (token: string): Promise<boolean> => {
    const { iss, sub } = this.decodeZerlinAccessToken(token).payload;
    if (isAddress(sub)) return false;
    await this.services.jwt.learnTime();
    return this.services.jwt.isValidJWT(token, iss);
  };

  readonly getZerlinAccessTokenJWT = async (token: string): Promise<DecodedAccessToken> => {
    if (!(await this.isZerlinAccessTokenValid(token))) throw new Error('zerlin access token not vald');
    return this.decodeZerlinAccessToken(token);
  };

  /** Whether the current owner of the token's certificate has signed it. Rejects if the owner can't be read. */
  readonly isCertificateZerlinAccessTokenValid = async (token: string): Promise<boolean> => {
    const { configuration, jwt } = this.services;
    const { chain, subId } = this.decodeZerlinAccessToken(token).payload;
    const { networkName } = configuration.zerlinConfiguration;
    const canExist = (chain ?? networkName) === networkName && isPlainId(subId);
    const [owner, isReserved] = await Promise.all([
      canExist ? ifExisting(ownerOnChain(this.services, subId)) : '',
      canExist && isOnlyReserved(this.services, subId),
      jwt.learnTime(),
    ]);
    return !isReserved && jwt.isValidJWT(token, owner);
  };
}

/**
 * Whether the id is written plainly: in a server's list, "012" would count as another certificate than "12". The largest
 * id has 78 digits.
 */
const isPlainId = (id: unknown): id is ZerlinTokenId =>
  typeof id !== 'object' && /^\d{1,78}$/.test(String(id)) && String(BigInt(id as ZerlinTokenId)) === String(id);
