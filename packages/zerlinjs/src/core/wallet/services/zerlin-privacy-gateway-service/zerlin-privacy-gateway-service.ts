import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { Service } from '../../service.ts';

/** Finds the URL of the RPC server to which an issuer uploads content. */
export class ZerlinPrivacyGatewayService extends Service<'configuration' | 'details'> {
  /** The given URL, else the configured one, else that of the certificate's issuer. */
  readonly getZerlinPrivacyURLORFallback = async (url?: string, certificateId?: ZerlinTokenId): Promise<string> => {
    const gateway =
      url ||
      this.services.configuration.zerlinConfiguration.defaultZerlinPrivacyGateway ||
      (certificateId && (await this.services.details.getIssuerServer({ certificateId })));
    if (!gateway) throw new Error('You need to specify an Zerlin Privacy Gateway URL');
    return gateway;
  };
}
