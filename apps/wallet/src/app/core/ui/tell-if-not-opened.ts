import type { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';

/** For an address that a tap opens. Shows an error if no app of the phone takes it, and never rejects. */
export function tellIfNotOpened(toaster: ToasterService, opening: Promise<unknown>): Promise<void> {
  return opening.then(
    () => undefined,
    (error: unknown) => {
      console.warn('An address was not opened', error);
      toaster.toastMessage('Error.GenericMessage');
    },
  );
}
