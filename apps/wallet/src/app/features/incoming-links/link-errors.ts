import { HttpErrorResponse } from '@angular/common/http';
import { isUnanswered } from '../../core/platform/refusal';

/** The certificate is of a brand whose products this edition of the app does not show. */
export class OtherEditionError extends Error {
  override name = 'OtherEditionError';
}

/** The translation key that tells the user why a link failed. */
export function messageOfLinkError(error: unknown): string {
  if (isOutage(error)) return 'Scan.notChecked';
  return error instanceof OtherEditionError ? 'Scan.notReadableInThisApp' : 'Scan.notReadable';
}

/** True if nobody has judged the link, as opposed to an answer that refuses it. */
export function isOutage(error: unknown): boolean {
  if (error instanceof HttpErrorResponse) return !isRefusal(error.status);
  return isUnanswered(error);
}

/** Statuses that refuse the wallet or its request say nothing about the link. */
const isRefusal = (status: number): boolean => status >= 400 && status < 500 && ![401, 403, 408, 429].includes(status);
