import { Service } from '../../service.ts';

/** What issuers write to the owners of their certificates. */
export class MessageService extends Service<
  | 'identities'
  | 'contracts'
  | 'wallet'
  | 'configuration'
  | 'http'
  | 'utils'
  | 'diagnosis'
  | 'cache'
  | 'certificates'
  | 'privacyGateway'
  | 'pastEvents'
  | 'proxy'
> {}
