import { HttpErrorResponse } from '@angular/common/http';
import { TimeoutError } from 'rxjs';

/** A server or chain that could tell what a link is gave no answer. The link itself may be good. */
export class UnreachableError extends Error {
  override name = 'UnreachableError';
}

/** The chain knows the certificate, but a part of it could not be read. */
export class UnreadableCertificateError extends Error {
  override name = 'UnreadableCertificateError';
}

/** The translation key that tells the user why a link failed. */
export function messageOfLinkError(error: unknown): string {
  if (error instanceof UnreadableCertificateError) return 'CertificateInfos.notExist';
  return isOutage(error) ? 'Scan.notChecked' : 'Scan.notReadable';
}

/** True if nobody answered, as opposed to an answer that refuses the link. */
function isOutage(error: unknown): boolean {
  if (error instanceof HttpErrorResponse) return [0, 502, 503, 504].includes(error.status);
  return error instanceof UnreachableError || error instanceof TimeoutError;
}
