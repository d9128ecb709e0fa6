import { Service } from '../server.ts';

/** A partner of the maker's custodial wallets, who hears of each wallet that a customer has connected. */
export const partnerServer = (): Service => new Service().on('POST', '/callback', () => ({}));
