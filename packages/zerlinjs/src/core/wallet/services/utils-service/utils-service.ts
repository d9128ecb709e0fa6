import { Service } from '../../service.ts';

export class UtilsService extends Service<'chain' | 'configuration' | 'wallet' | 'http' | 'gasStation'> {}
