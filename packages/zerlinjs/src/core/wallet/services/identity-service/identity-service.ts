import { Service } from '../../service.ts';

/** The brands behind the addresses. */
export class IdentityService extends Service<
  'http' | 'utils' | 'contracts' | 'globalConfiguration' | 'cache' | 'proxy'
> {}
