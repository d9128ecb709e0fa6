import { Location } from '@angular/common';
import { Injectable, inject } from '@angular/core';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { ReplaySubject, filter, firstValueFrom, map, race, timer, type Observable } from 'rxjs';
import { BackKey } from '../native/back-key';
import { collectionUrl, isReplacing, pathOf } from './app-urls';

/** How long a second tap counts as part of a double tap, in ms, while the page before is not yet shown. */
const DOUBLE_TAP = 500;

/** The navigation history, and going back by button or by Android's back key. */
@Injectable({ providedIn: 'root' })
export class NavigationService {
  private readonly backKey = inject(BackKey);
  private readonly location = inject(Location);
  private readonly router = inject(Router);
  private readonly route = new ReplaySubject<string>(1);

  /** Oldest first. A step back adds the page it led to once more. */
  readonly history: string[] = [];
  readonly currentRoute = this.route.asObservable();
  /** The page on which the back key leaves the app: the collection, or the only list that it redirects to. */
  homeUrl = collectionUrl;
  /** Maps the path of a page to that of the page which has replaced it in the history. */
  private readonly successors = new Map<string, string>();
  /** When the step back under way began. */
  private stepBackBegan = -Infinity;

  constructor() {
    this.router.events.subscribe((event) => {
      // Angular marks each step back with `replaceUrl`. Ionic would then close what is left, also a tab's first page.
      if (event instanceof NavigationStart && this.isStepBack()) {
        this.router.currentNavigation()!.extras.replaceUrl = false;
      }
      if (!(event instanceof NavigationEnd)) return;
      this.stepBackBegan = -Infinity;
      const path = pathOf(event.urlAfterRedirects);
      this.successors.delete(path); // the page is shown anew
      const replaced = isReplacing(this.router) && this.history.pop();
      if (replaced) this.successors.set(pathOf(replaced), path);
      this.history.push(event.urlAfterRedirects);
      this.route.next(event.urlAfterRedirects);
    });
    this.backKey.follow(() => {
      if ([collectionUrl, this.homeUrl].includes(pathOf(this.router.url))) this.backKey.leaveApp();
      else this.back();
    });
  }

  /**
   * Whether the page at `path` is shown, at each navigation. Ionic's page hooks don't tell it of a tab's page when a
   * page outside the tabs covers it.
   */
  isShown(path: string): Observable<boolean> {
    return this.currentRoute.pipe(map((url) => pathOf(url) === path));
  }

  /**
   * Emits when the page at `path` is left, or at once if another one is shown already. The page that takes its place in
   * the history counts as the same one.
   */
  leaving(path: string): Observable<unknown> {
    return this.currentRoute.pipe(filter((url) => ![path, this.successors.get(path)].includes(pathOf(url))));
  }

  /** Goes to the page before, or to the first page when the app was opened on this one. */
  back(): void {
    if (performance.now() - this.stepBackBegan < DOUBLE_TAP) return;
    this.stepBackBegan = performance.now();
    this.stepBack();
  }

  /**
   * The browser starts a step back some milliseconds after it was asked to. Await this before opening a page that the
   * user can ask for in that time: the step back would replace it.
   */
  async stepBackStarted(): Promise<void> {
    if (this.router.currentNavigation() || performance.now() - this.stepBackBegan > DOUBLE_TAP) return;
    const $start = this.router.events.pipe(filter((event) => event instanceof NavigationStart));
    await firstValueFrom(race($start, timer(DOUBLE_TAP)));
  }

  /** Whether the navigation under way returns to a page of the history. A browser's step forward counts as well. */
  isStepBack(): boolean {
    const entry = this.location.getState() as { navigationId?: number } | null;
    return this.router.currentNavigation()?.trigger === 'popstate' && !!entry?.navigationId;
  }

  /** For a guard that meets a step back: goes on to the page before. Never resolves, as that ends this navigation. */
  skipPage(): Promise<never> {
    this.stepBack();
    return new Promise(() => undefined);
  }

  private stepBack(): void {
    this.history.pop();
    if (this.history.length) this.location.back();
    else void this.router.navigateByUrl('/');
  }
}
