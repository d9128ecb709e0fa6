/** Closes each layer that covers the page, the uppermost last. */
const layers: (() => void)[] = [];
/** True from our own step back in the history until its `popstate` event. */
let isSteppingBack = false;

/** How many entries `holdBack` has added to the history since the page's own one, up to the current entry. */
const heldEntries = (): number => (history.state as { held?: number } | null)?.held ?? 0;

/**
 * Makes the browser's back button call `close` in place of leaving the page: for what covers a page of the web edition.
 * With several layers, the uppermost closes first. Call the returned function when the layer is closed otherwise; a
 * navigation to another site that is already under way would be cancelled by that.
 */
export function holdBack(close: () => void): () => void {
  const layer = (): void => close();
  layers.push(layer);
  matchHistory();
  return () => {
    if (!layers.includes(layer)) return;
    layers.splice(layers.indexOf(layer), 1);
    matchHistory();
  };
}

/** Makes the browser's back button do nothing until the work has ended: leaving the page would look like cancelling. */
export async function ignoreBack<T>(work: () => Promise<T>): Promise<T> {
  let release: () => void;
  const hold = (): void => {
    release = holdBack(hold); // each press of back takes the layer away, so it is put there again
  };
  hold();
  return work().finally(() => release());
}

/** Makes the browser's back button close dialogs too, but for those that only their own buttons close. */
export function followBackButton(): void {
  addEventListener('popstate', onStep, { capture: true });
  matchHistory(); // a reload closes what covered the page, but leaves the added entries
  for (const kind of ['Alert', 'Modal', 'Popover']) {
    addEventListener(`ion${kind}WillPresent`, ({ target }) => {
      const dialog = target as HTMLIonAlertElement | HTMLIonModalElement | HTMLIonPopoverElement;
      if (!dialog.backdropDismiss) return;
      const release = holdBack(() => void dialog.dismiss(undefined, 'backdrop'));
      dialog.addEventListener(`ion${kind}WillDismiss`, release, { once: true });
    });
  }
}

function onStep(event: Event): void {
  const closing = isSteppingBack ? [] : layers.splice(heldEntries()).reverse();
  if (isSteppingBack || closing.length) event.stopImmediatePropagation(); // the router would take it for a visit
  isSteppingBack = false;
  for (const close of closing) close();
  matchHistory();
}

/** Gives each layer one entry in the history. */
function matchHistory(): void {
  if (isSteppingBack) return;
  const surplus = heldEntries() - layers.length;
  if (surplus > 0) {
    isSteppingBack = true;
    history.go(-surplus);
  }
  while (heldEntries() < layers.length) {
    history.pushState({ ...(history.state as object | null), held: heldEntries() + 1 }, '');
  }
}
