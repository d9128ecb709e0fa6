import { filter, firstValueFrom, race, timer } from 'rxjs';

/** Milliseconds after which a page that is still loading counts as shown. */
const loadingTimeout = 10_000;

/**
 * Resolves once the user sees what the page has read, but not before `earliest` milliseconds. Await it before loading
 * code that nobody is waiting for.
 */
export async function pageShown(earliest: number): Promise<void> {
  const hasRead = timer(earliest, 250).pipe(filter(() => !isLoading()));
  await firstValueFrom(race(hasRead, timer(loadingTimeout)));
}

const isLoading = (): boolean =>
  !!document.querySelector('[role="progressbar"], app-loader .shown') || [...document.images].some(isAwaited);

/** A picture that has come is still invisible until the page has handled that. One that has failed may stay so. */
function isAwaited(picture: HTMLImageElement): boolean {
  if (!picture.complete) return picture.loading !== 'lazy';
  const isPlaced = picture.naturalWidth > 0 && picture.getClientRects().length > 0;
  return isPlaced && getComputedStyle(picture).opacity === '0';
}
