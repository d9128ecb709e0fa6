import { Service } from '../server.ts';

/** Geolocation: always Switzerland. Override it with `countries.fail('/', () => ({ country: 'CN' }))`. */
export const countryLookup = (): Service => new Service().on('GET', '/', () => ({ country: 'CH' }));
