const openDialogs = ['ion-alert', 'ion-modal', 'ion-popover', 'ion-action-sheet']
  .map((name) => `${name}:not(.overlay-hidden)`)
  .join();

type Dialog = HTMLIonAlertElement | HTMLIonModalElement | HTMLIonPopoverElement | HTMLIonActionSheetElement;

/** The dialog that was opened last, if any is open. */
export const topmostDialog = (document: Document): Dialog | undefined =>
  [...document.querySelectorAll<Dialog>(openDialogs)].at(-1);
