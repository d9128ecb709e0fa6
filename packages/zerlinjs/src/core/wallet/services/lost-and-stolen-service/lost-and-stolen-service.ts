import { Service } from '../../service.ts';

export class LostAndStolenService extends Service<'contracts'> {}
