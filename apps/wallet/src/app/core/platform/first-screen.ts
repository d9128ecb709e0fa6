import { Injectable, inject } from '@angular/core';
import { NavigationEnd, PreloadAllModules, Router, type Route } from '@angular/router';
import { filter, firstValueFrom, from, switchMap, timer, type Observable } from 'rxjs';

/** From the end of the navigation until the page and its texts are drawn. */
const drawing = 1000;

/** Resolves once a page is shown: what is not needed for it is loaded afterwards. */
export async function firstScreenShown(router: Router): Promise<void> {
  if (!router.navigated) await firstValueFrom(router.events.pipe(filter((event) => event instanceof NavigationEnd)));
  await firstValueFrom(timer(drawing));
}

/** Loads all other pages in the background, so that opening one doesn't take a wait. */
@Injectable({ providedIn: 'root' })
export class PreloadAfterFirstScreen extends PreloadAllModules {
  private readonly shown = firstScreenShown(inject(Router));

  override preload(route: Route, load: () => Observable<unknown>): Observable<unknown> {
    return from(this.shown).pipe(switchMap(() => super.preload(route, load)));
  }
}
