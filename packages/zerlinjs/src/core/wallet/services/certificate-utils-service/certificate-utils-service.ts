import { Service } from '../../service.ts';

/** Whether a certificate can be claimed, whether an id is free. */
export class CertificateUtilsService extends Service<
  'utils' | 'http' | 'configuration' | 'contracts' | 'details' | 'wallet' | 'proxy'
> {}
