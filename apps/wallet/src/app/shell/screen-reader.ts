/**
 * For who can't see what has opened, or goes through it by keys: the heading of a page takes the focus, and a dialog is
 * called by its own.
 */
export function announcePagesToScreenReader(document: Document): void {
  // The framework's event of a page doesn't bubble.
  document.addEventListener('ionViewDidEnter', ({ target }) => enter(target as HTMLElement), true);
  document.addEventListener('ionModalDidPresent', ({ target }) => nameDialog(target as HTMLElement));
  document.addEventListener('ionPopoverDidPresent', ({ target }) => nameDialog(target as HTMLElement));
  document.addEventListener('keydown', ({ key }) => {
    // Over an empty page the keys leave a dialog at its end, and nothing would lead them in again.
    if (key !== 'Tab' || document.activeElement !== document.body) return;
    const dialog = [...document.querySelectorAll<HTMLElement>('ion-modal.show-modal')].at(-1);
    if (dialog) focusHeading(dialog);
  });
}

function enter(page: HTMLElement): void {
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
