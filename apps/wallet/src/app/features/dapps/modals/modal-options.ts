import type { Observable } from 'rxjs';

export const notice = { cssClass: 'modal-wallet-connect-style', backdropDismiss: false };

/** For a question: only its buttons answer it, and it closes when the app that asked no longer waits. */
export const questionUntil = ($ended: Observable<unknown>) => ({ ...notice, resolveEarly: true, closeOn: $ended });
