import { Service } from '../../service.ts';

export class ZerlinAccessTokenCreatorService extends Service<'jwt'> {}
