import { HttpErrorResponse } from '@angular/common/http';
import { TimeoutError } from 'rxjs';

/** A hotspot's login page, or a gateway's error page: it comes in place of the server's own reply. */
export const isWebPage = (reply: unknown): boolean => typeof reply === 'string' && /^\s*</.test(reply);

/** Whether a server has said no. After any other failure it may still have done what it was asked for. */
export const isRefusal = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && error.status >= 400 && error.status < 500 && !isWebPage(error.error);

/** A server or chain has given no answer. What was asked about may be good. */
export class UnreachableError extends Error {
  override name = 'UnreachableError';
}

export const isUnanswered = (error: unknown): boolean =>
  error instanceof HttpErrorResponse
    ? error.status === 0 || isWebPage(error.error)
    : error instanceof UnreachableError || error instanceof TimeoutError;

/** The translation key that tells the user why an action failed. What may still succeed after a timeout is no failure. */
export const messageOfFailure = (error: unknown): string =>
  isUnanswered(error) ? 'Generic.checkConnection' : 'Error.GenericMessage';
