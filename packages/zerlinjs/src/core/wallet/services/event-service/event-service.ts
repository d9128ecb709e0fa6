import { Service } from '../../service.ts';

/** A certificate's history: who had it, what issuers noted. */
export class EventService extends Service<
  | 'identities'
  | 'contracts'
  | 'wallet'
  | 'configuration'
  | 'http'
  | 'utils'
  | 'diagnosis'
  | 'privacyGateway'
  | 'pastEvents'
> {}
