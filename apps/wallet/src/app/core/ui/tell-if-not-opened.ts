import type { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { isUnanswered, messageOfFailure } from '../platform/failures';

/** For an address that a tap opens. Shows an error if no app of the phone takes it, and never rejects. */
export function tellIfNotOpened(toaster: ToasterService, opening: Promise<unknown>): Promise<void> {
  return opening.then(
    () => undefined,
    (error: unknown) => {
      console.warn('An address was not opened', error);
      toaster.toastMessage(messageOfFailure(error));
    },
  );
}

/** For a brand's page, file or room. */
export function tellNotOpened(toaster: ToasterService, error: unknown): void {
  if (isUnanswered(error)) toaster.toastMessage('Generic.checkConnection');
  else toaster.show({ message: 'Error.notOpened' });
}
