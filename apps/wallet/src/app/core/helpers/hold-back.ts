/**
 * Makes the browser's back button call `close` once, in place of leaving the page: for what covers a page of the web
 * edition. Call the returned function when it is closed otherwise.
 */
export function holdBack(close: () => void): () => void {
  let isOpen = true;
  const end = (): boolean => isOpen && !(isOpen = false);
  history.pushState({ ...(history.state as object | null), isHeld: true }, '');
  const onBack = (event: Event): void => {
    event.stopImmediatePropagation(); // the router would take it for a visit
    if (end()) close();
  };
  addEventListener('popstate', onBack, { capture: true, once: true });
  return () => {
    if (end()) history.back(); // takes the added entry away
  };
}

/** Call it when the page starts. A reload closes what covered the page, and leaves the added entry in the history. */
export function dropHeldEntry(): void {
  if ((history.state as { isHeld?: boolean } | null)?.isHeld) history.back();
}
