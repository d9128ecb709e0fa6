import { Service } from '../server.ts';

/** Where every device is. `countries.fail('/', () => ({ country: 'CN' }))` moves them. */
export const countryLookup = (): Service => new Service().on('GET', '/', () => ({ country: 'CH' }));
