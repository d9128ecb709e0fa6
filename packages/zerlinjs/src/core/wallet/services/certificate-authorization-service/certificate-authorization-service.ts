import { Service } from '../../service.ts';

/** Who may write to a certificate's owner. */
export class CertificateAuthorizationService extends Service<'contracts' | 'details' | 'wallet'> {}
