const openDialogs = ['ion-alert', 'ion-modal', 'ion-popover', 'ion-action-sheet']
  .map((name) => `${name}:not(.overlay-hidden)`)
  .join();

/** The dialog that was opened last, if any is open. */
export const topmostDialog = (document: Document): Element | undefined =>
  [...document.querySelectorAll(openDialogs)].at(-1);
