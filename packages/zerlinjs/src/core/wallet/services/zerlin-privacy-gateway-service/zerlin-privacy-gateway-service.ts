import { Service } from '../../service.ts';

/** Where an issuer stores new contents. */
export class ZerlinPrivacyGatewayService extends Service<'configuration' | 'contracts' | 'identities'> {}
