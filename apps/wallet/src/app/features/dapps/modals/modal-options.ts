import type { Connector } from './connector';

/** For a question: only its buttons answer it, and it closes when the app that asked has left. */
export const questionOf = ({ $disconnect }: Connector) => ({ ...notice, resolveEarly: true, closeOn: $disconnect });

export const notice = { cssClass: 'modal-wallet-connect-style', backdropDismiss: false };
