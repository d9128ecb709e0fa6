import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { Service } from '../../service.ts';

/** Finds the URL of the RPC server to which an issuer uploads content. */
export class ZerlinPrivacyGatewayService extends Service<'configuration' | 'contracts' | 'identities'> {
  /** The given URL, else the configured one, else that of the certificate's issuer. */
  readonly getZerlinPrivacyURLORFallback = async (url?: string, certificateId?: ZerlinTokenId): Promise<string> => {
    const gateway =
      url ||
      this.services.configuration.zerlinConfiguration.defaultZerlinPrivacyGateway ||
      (certificateId && (await this.serverOfIssuer(certificateId)));
    if (!gateway) throw new Error('You need to specify an Zerlin Privacy Gateway URL');
    return gateway;
  };

  private async serverOfIssuer(certificateId: ZerlinTokenId): Promise<string | undefined> {
    const { contracts, identities } = this.services;
    const issuer = await contracts.smartAssetContract.methods.issuerOf(certificateId).call();
    return (await identities.getIdentity({ address: issuer, query: { issuer: true } })).data?.rpcEndpoint;
  }
}
