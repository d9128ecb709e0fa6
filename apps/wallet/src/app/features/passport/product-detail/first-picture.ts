import { DOCUMENT, effect, inject, type Signal } from '@angular/core';

/** Milliseconds in which the page covers the picture, and the loader above them fades. */
const coveringTime = 1000;

const firstPicture = (document: Document): HTMLElement | null => document.getElementById('first-picture');

/** Call it when the opened address turns out to show no passport. */
export function hideFirstPicture(document: Document): void {
  const picture = firstPicture(document);
  if (picture) picture.hidden = true;
}

/** Shows what index.web.html draws behind the page as long as there is nothing else to show. The app has no such picture. */
export function showFirstPictureUntil(isCovered: Signal<boolean>): void {
  const picture = firstPicture(inject(DOCUMENT));
  if (!picture) return;
  effect((onCleanup) => {
    if (!isCovered()) {
      picture.hidden = false;
      return;
    }
    const timer = setTimeout(() => (picture.hidden = true), coveringTime);
    onCleanup(() => clearTimeout(timer));
  });
}
