import { Service } from '../../service.ts';

/** Reading, issuing, claiming and passing on certificates. */
export class CertificateService extends Service<
  | 'utils'
  | 'http'
  | 'configuration'
  | 'contracts'
  | 'details'
  | 'wallet'
  | 'events'
  | 'authorizations'
  | 'globalConfiguration'
  | 'cache'
  | 'batches'
  | 'diagnosis'
  | 'accessTokenValidator'
  | 'certificateUtils'
  | 'authentification'
  | 'proxy'
> {}
