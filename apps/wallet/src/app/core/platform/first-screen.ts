import { Injectable, inject } from '@angular/core';
import { NavigationEnd, PreloadAllModules, Router, type Route } from '@angular/router';
import { filter, firstValueFrom, from, switchMap, timer, type Observable } from 'rxjs';

/** Milliseconds allowed for rendering the page and its translations after the navigation. */
const renderTime = 1000;

/** Resolves once the first page is shown. Await it before loading code that this page does not need. */
export async function firstScreenShown(router: Router): Promise<void> {
  if (!router.navigated) await firstValueFrom(router.events.pipe(filter((event) => event instanceof NavigationEnd)));
  await firstValueFrom(timer(renderTime));
}

/** Preloads all lazy routes, but only after the first page is shown. */
@Injectable({ providedIn: 'root' })
export class PreloadAfterFirstScreen extends PreloadAllModules {
  private readonly shown = firstScreenShown(inject(Router));

  override preload(route: Route, load: () => Observable<unknown>): Observable<unknown> {
    return from(this.shown).pipe(switchMap(() => super.preload(route, load)));
  }
}
