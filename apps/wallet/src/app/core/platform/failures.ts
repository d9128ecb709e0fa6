import { HttpErrorResponse } from '@angular/common/http';
import { UnreachableError } from '@zerlin/zerlinjs/unreachable';

export { UnreachableError };

/** A hotspot's login page, or a gateway's error page: it comes in place of the server's own reply. */
export const isWebPage = (reply: unknown): boolean => typeof reply === 'string' && /^\s*</.test(reply);

/** Whether a server has said no. After any other failure it may still have done what it was asked for. */
export const isRefusal = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && error.status >= 400 && error.status < 500 && !isWebPage(error.error);

/** Whether no answer has come at all, so that the user should check the connection. */
export const isUnanswered = (error: unknown): boolean =>
  error instanceof HttpErrorResponse ? error.status === 0 || isWebPage(error.error) : error instanceof UnreachableError;

/** Statuses that refuse the wallet or its pace, and say nothing about what it asked for. */
const refusalsOfTheWallet = [401, 403, 408, 429];

/** Whether a failed read leaves open what is there, as opposed to a server's answer that there is nothing. */
export const isOutage = (error: unknown): boolean =>
  error instanceof HttpErrorResponse
    ? error.status < 400 || error.status >= 500 || refusalsOfTheWallet.includes(error.status)
    : isUnanswered(error);

/**
 * The translation key that tells the user why an action failed: `refused` if somebody has answered. After a transaction,
 * ask `isUnconfirmed` first.
 */
export const messageOfFailure = (error: unknown, refused = 'Error.GenericMessage'): string =>
  isUnanswered(error) ? 'Generic.checkConnection' : refused;
