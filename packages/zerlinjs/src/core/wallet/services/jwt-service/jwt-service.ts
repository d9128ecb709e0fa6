import { Service } from '../../service.ts';

/** The format of access tokens. */
export class JWTService extends Service<'configuration' | 'wallet' | 'utils'> {}
