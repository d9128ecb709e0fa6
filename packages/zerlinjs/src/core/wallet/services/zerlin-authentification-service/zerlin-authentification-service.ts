import { Service } from '../../service.ts';

/** The reader's right to a content. */
export class ZerlinAuthentificationService extends Service<'jwt' | 'utils' | 'wallet' | 'configuration'> {}
