import { Service } from '../server.ts';

/** A custodial partner's server: receives a callback when a customer connects a wallet. */
export const partnerServer = (): Service => new Service().on('POST', '/callback', () => ({}));
