import { HttpErrorResponse } from '@angular/common/http';
import { TimeoutError } from 'rxjs';

/** A server or chain that could tell what a link is gave no answer. The link itself may be good. */
export class UnreachableError extends Error {
  override name = 'UnreachableError';
}

/** True if nobody answered, as opposed to an answer that refuses the link. */
export function isOutage(error: unknown): boolean {
  if (error instanceof HttpErrorResponse) return [0, 502, 503, 504].includes(error.status);
  return error instanceof UnreachableError || error instanceof TimeoutError;
}
