/** For screen readers. The app focuses a page's heading on entry, but some pages render theirs only after a read. */
export function focusUnlessTaken(heading: HTMLElement): void {
  const { activeElement, body } = heading.ownerDocument;
  if (activeElement !== body && !activeElement?.closest('[inert]')) return;
  heading.tabIndex = -1;
  heading.focus({ preventScroll: true });
}
