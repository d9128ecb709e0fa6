import type { AccessTokenPayload, DecodedAccessToken } from '../../../../models/access-token.ts';
import { JWTGeneric } from '../../../libs/jwt-generic.ts';
import { serverClock } from '../../../libs/server-clock.ts';
import { Service } from '../../service.ts';
import { learnServerTime } from './learn-server-time.ts';

/** Milliseconds. */
const validity = 5 * 60 * 1000;

/** Signs access tokens with the wallet's key and checks those of others. */
export class JWTService extends Service<'configuration' | 'wallet' | 'utils'> {
  readonly JWTGenericFactory = (): JWTGeneric =>
    new JWTGeneric(
      async (text) => (await this.services.wallet.signProof(text)).signature,
      (text, signature) => this.services.utils.recover(text, signature),
    );

  readonly sign = async (fields: Partial<AccessTokenPayload>): Promise<string> => {
    await this.learnTime();
    const now = serverClock.now();
    const payload = {
      iss: this.services.wallet.address,
      scope: 'all',
      exp: now + validity,
      iat: now,
      chain: this.services.configuration.zerlinConfiguration.networkName,
      ...fields,
    };
    return this.JWTGenericFactory().setPayload(payload).sign();
  };

  /** Await it before a token is signed or checked: the device's clock may be wrong. */
  readonly learnTime = (): Promise<void> => learnServerTime(this.services.configuration.zerlinConfiguration);

  readonly decode = (token: string): DecodedAccessToken => this.JWTGenericFactory().setToken(token).decode();

  /** Throws for a malformed token; callers use that to tell tokens from passphrases. */
  readonly isValidJWT = (token: string, address: string): boolean =>
    this.JWTGenericFactory().setToken(token).verify(address);
}
