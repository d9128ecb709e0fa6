import { Service } from '../../service.ts';

export class ZerlinAccessTokenValidatorService extends Service<'jwt' | 'proxy'> {}
