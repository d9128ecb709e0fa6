import { HttpErrorResponse } from '@angular/common/http';

/** A hotspot's login page, or a gateway's error page: it comes in place of the server's own reply. */
export const isWebPage = (reply: unknown): boolean => typeof reply === 'string' && /^\s*</.test(reply);

/** Whether a server has said no. After any other failure it may still have done what it was asked for. */
export const isRefusal = (error: unknown): boolean =>
  error instanceof HttpErrorResponse && error.status >= 400 && error.status < 500 && !isWebPage(error.error);
