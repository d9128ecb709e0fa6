/**
 * For screen reader and keyboard users: moves the focus to the heading of each page that opens, and gives every modal,
 * popover and alert an accessible name.
 */
export function announcePagesToScreenReader(document: Document): void {
  // ionViewDidEnter doesn't bubble, so listen in the capture phase.
  document.addEventListener('ionViewDidEnter', ({ target }) => focusEnteredPage(target as HTMLElement), true);
  document.addEventListener('ionModalDidPresent', ({ target }) => nameDialog(target as HTMLElement));
  document.addEventListener('ionPopoverDidPresent', ({ target }) => nameDialog(target as HTMLElement));
  document.addEventListener('ionAlertWillPresent', ({ target }) => nameAlert(target as HTMLElement));
  document.addEventListener('keydown', ({ key }) => {
    // With no page behind a modal, Tab moves the focus out of it to the body. Bring it back.
    if (key !== 'Tab' || document.activeElement !== document.body) return;
    const dialog = [...document.querySelectorAll<HTMLElement>('ion-modal.show-modal')].at(-1);
    if (dialog) focusHeading(dialog);
  });
}

function focusEnteredPage(page: HTMLElement): void {
  const isCovered = page.closest('[aria-hidden="true"]');
  if (!isCovered && !page.contains(document.activeElement)) focusHeading(page);
}

const headingOf = (page: HTMLElement): HTMLElement | null => page.querySelector('h1, h2, [role="heading"]');

function focusHeading(page: HTMLElement): void {
  const heading = headingOf(page);
  if (!heading) return;
  heading.tabIndex = -1;
  heading.focus({ preventScroll: true });
}

function nameDialog(overlay: HTMLElement): void {
  const name = headingOf(overlay)?.textContent;
  if (!name) return;
  const dialog = overlay.shadowRoot?.querySelector('[role="dialog"]') ?? overlay;
  dialog.setAttribute('role', 'dialog');
  dialog.setAttribute('aria-label', name.trim());
}

/** Ionic names an alert by its header. One without a header is named by its message. */
function nameAlert(alert: HTMLElement): void {
  const dialog = alert.querySelector('.alert-wrapper:not([aria-labelledby], [aria-label])');
  const messageId = dialog?.getAttribute('aria-describedby');
  if (!dialog || !messageId) return;
  dialog.setAttribute('aria-labelledby', messageId);
  dialog.removeAttribute('aria-describedby'); // or the message is read out twice
}
