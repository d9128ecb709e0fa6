import { fromEvent, interval, merge, startWith, switchMap, take, takeUntil, takeWhile } from 'rxjs';
import { topmostDialog } from '../core/helpers/topmost-dialog';

/**
 * For screen reader and keyboard users: moves the focus to the heading of each page that opens, and gives every modal,
 * popover and alert an accessible name.
 */
export function announcePagesToScreenReader(document: Document): void {
  // Ionic's events of a page don't bubble, so listen in the capture phase.
  const on = (event: string) => fromEvent(document, event, { capture: true });
  const userMovesOn = merge(...['click', 'focusin', 'keydown', 'ionViewWillLeave'].map(on));
  on('ionViewDidEnter')
    .pipe(
      // Some pages render their heading later: look for it for ten seconds.
      switchMap(({ target }) =>
        interval(100).pipe(
          startWith(0),
          take(100),
          takeWhile(() => !focusEnteredPage(target as HTMLElement)),
          takeUntil(userMovesOn),
        ),
      ),
    )
    .subscribe();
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

/** False while the page has no heading that could take the focus. */
function focusEnteredPage(page: HTMLElement): boolean {
  // Ionic keeps the focus in a modal or popover, though not in an alert, until it has closed.
  const dialog = topmostDialog(document) as (Element & { presented?: boolean }) | undefined;
  if (dialog?.matches('ion-modal, ion-popover') && dialog.presented === false) return false;
  const isCovered = !!page.closest('[aria-hidden="true"]');
  return isCovered || page.contains(document.activeElement) || focusHeading(page);
}

const headings = 'h1, h2, [role="heading"]';

/** Tries one after the other: a hidden one, such as that of another tab's page, can't take the focus. */
function focusHeading(page: HTMLElement): boolean {
  return [...page.querySelectorAll<HTMLElement>(headings)].some((heading) => {
    heading.tabIndex = -1;
    heading.focus({ preventScroll: true });
    return heading === document.activeElement;
  });
}

function nameDialog(overlay: HTMLElement): void {
  const name = overlay.querySelector(headings)?.textContent;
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
