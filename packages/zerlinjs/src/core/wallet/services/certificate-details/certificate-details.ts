import { Service } from '../../service.ts';

/** A certificate's issuer, owner and content. */
export class CertificateDetails extends Service<
  | 'identities'
  | 'http'
  | 'contracts'
  | 'configuration'
  | 'wallet'
  | 'utils'
  | 'cache'
  | 'authentification'
  | 'globalConfiguration'
  | 'proxy'
> {}
