import { isOutage } from '../../core/platform/failures';

/** The certificate is of a brand whose products this edition of the app does not show. */
export class OtherEditionError extends Error {
  override name = 'OtherEditionError';
}

/** The translation key that tells the user why a link failed. */
export function messageOfLinkError(error: unknown): string {
  if (isOutage(error)) return 'Scan.notChecked';
  return error instanceof OtherEditionError ? 'Scan.notReadableInThisApp' : 'Scan.notReadable';
}
