import { Service } from '../../service.ts';

/** Proofs of ownership for strangers. */
export class CertificateProofService extends Service<
  | 'contracts'
  | 'configuration'
  | 'wallet'
  | 'utils'
  | 'chain'
  | 'pastEvents'
  | 'proxy'
  | 'accessTokenValidator'
  | 'accessTokenCreator'
> {}
