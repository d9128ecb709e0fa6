import { Service } from '../../service.ts';

export class POAAndZelkService extends Service<'http' | 'configuration' | 'wallet'> {}
