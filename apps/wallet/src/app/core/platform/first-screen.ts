import { Injectable, inject } from '@angular/core';
import { NavigationEnd, PreloadAllModules, Router, type Route } from '@angular/router';
import type { TranslateService } from '@ngx-translate/core';
import { runInQueue } from '@zerlin/zerlinjs/promise';
import { pageShown } from '@zerlinprivate/wallet-shared-components/page-shown';
import {
  EMPTY,
  animationFrames,
  filter,
  first,
  firstValueFrom,
  from,
  fromEvent,
  merge,
  race,
  skip,
  switchMap,
  timer,
  type Observable,
} from 'rxjs';

/** Milliseconds allowed for rendering the page and its translations after the navigation. */
const renderTime = 1000;

/** Milliseconds to wait for the first paint. A guard can hold the page back, and a hidden tab paints nothing. */
const paintTimeout = 5000;

/** Resolves as soon as the first page or modal is painted with its texts. Call it before the first navigation ends. */
export async function firstPagePainted(translate: TranslateService): Promise<void> {
  const painted = merge(
    fromEvent(document, 'ionViewDidEnter', { capture: true }), // it doesn't bubble
    fromEvent(document, 'ionModalDidPresent'),
  ).pipe(
    switchMap(() => animationFrames().pipe(first(isPageVisible))), // Ionic fires the event before it shows the page
    switchMap(() => translate.get('Loader.loading')),
    switchMap(() => animationFrames().pipe(skip(1))), // the first frame renders the texts
  );
  await firstValueFrom(race(painted, timer(paintTimeout)));
}

/** False until both the tabs and the page inside them are visible: Ionic shows them one after the other. */
const isPageVisible = (): boolean => !document.querySelector('ion-router-outlet .ion-page-invisible');

/** Resolves once the first page shows what it has read. Await it before loading code that nobody is waiting for. */
export async function firstScreenShown(router: Router): Promise<void> {
  if (!router.navigated) await firstValueFrom(router.events.pipe(filter((event) => event instanceof NavigationEnd)));
  await pageShown(renderTime);
}

/** Resolves when the browser is idle. An iPhone can't tell, and only waits a moment. */
const untilIdle = (): Promise<unknown> =>
  new Promise((resolve) => {
    // eslint-disable-next-line baseline-js/use-baseline -- tested here
    if ('requestIdleCallback' in window) requestIdleCallback(resolve, { timeout: 1000 });
    else setTimeout(resolve, 50);
  });

/**
 * Preloads the lazy routes after the first page is shown, one at a time, so that the page can answer meanwhile.
 * `data: { preload: false }` excepts a route.
 */
@Injectable({ providedIn: 'root' })
export class PreloadAfterFirstScreen extends PreloadAllModules {
  private readonly shown = firstScreenShown(inject(Router));

  override preload(route: Route, load: () => Observable<unknown>): Observable<unknown> {
    if (route.data?.['preload'] === false) return EMPTY;
    const turn = runInQueue(this, () => this.shown.then(untilIdle));
    return from(turn).pipe(switchMap(() => super.preload(route, load)));
  }
}
