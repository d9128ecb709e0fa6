import { Service } from '../../service.ts';

export class GasStationService extends Service<'configuration' | 'http'> {}
