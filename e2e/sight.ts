import type { Page } from 'playwright-core';

/** Something on the screen: elements that match a CSS selector. */
export interface Sight {
  selector: string;
  /** What each must contain. */
  text?: string;
  /** How many must be seen; one by default. */
  count?: number;
}

/**
 * Runs inside the page, so it can use nothing else of this file. Resolves with the time of the first frame in which
 * the user sees all the sights: on the screen, not transparent, and with no loader or dialog above them. A picture
 * must have arrived.
 */
export function watchFor(sights: Sight[]): Promise<number> {
  const isSeen = (element: Element): boolean => {
    if (element instanceof HTMLImageElement && !element.naturalWidth) return false;
    const { x, y, width, height } = element.getBoundingClientRect();
    const topmost = document.elementFromPoint(x + width / 2, y + height / 2);
    return !!topmost?.closest('.ion-page')?.contains(element) && element.checkVisibility({ opacityProperty: true });
  };
  const isShown = ({ selector, text = '', count = 1 }: Sight): boolean =>
    [...document.querySelectorAll(selector)].filter((each) => each.textContent.includes(text) && isSeen(each)).length >=
    count;
  return new Promise((resolve) => {
    const look = (): void => {
      if (sights.every(isShown)) resolve(Date.now());
      else requestAnimationFrame(look);
    };
    look();
  });
}

/** The time at which the user first sees all the sights, taken inside the page. Fails if that is not within a minute. */
export function seen(page: Page, ...sights: Sight[]): Promise<number> {
  return orFail(sights, page.evaluate(watchFor, sights));
}

export function orFail<T>(sights: Sight[], seeing: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error(`The page never showed ${JSON.stringify(sights)}`)), 60_000);
    void seeing.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
