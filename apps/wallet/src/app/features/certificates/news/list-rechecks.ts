import { Injectable } from '@angular/core';
import { Subject, concatMap, from, map, merge, switchMap, takeWhile, timer } from 'rxjs';
import { reconnections } from '../../../core/native/app-resume';

/** Milliseconds before each recheck, counted from the one before. */
const pauses = [10_000, 20_000, 60_000, 180_000, 300_000, 600_000, 1_200_000, 2_400_000];
const returnPause = 1000;

/** How many rechecks always take place, within ten minutes. The later ones are for a collection that is in doubt. */
const usualRechecks = 5;

/**
 * Says when the lists of certificates and messages are read again by themselves, as the indexing API may have been behind:
 * after news, and when the user returns to the app. Nobody has asked for these reads, so one that fails changes nothing
 * on the screen.
 */
@Injectable({ providedIn: 'root' })
export class ListRechecks {
  private readonly starts = new Subject<void>();
  private readonly due = new Subject<void>();
  readonly $due = this.due.asObservable();
  private isInDoubt = false;

  constructor() {
    const $news = this.starts.pipe(map(() => pauses));
    const $return = reconnections().pipe(map(() => [returnPause, ...pauses]));
    const rechecks = (series: number[]) =>
      from(series).pipe(
        concatMap((pause) => timer(pause)),
        takeWhile((_, count) => count < usualRechecks || this.isInDoubt),
      );
    // `switchMap`: each piece of news starts the series anew, so that a flood of them doesn't multiply the rechecks.
    merge($news, $return)
      .pipe(switchMap(rechecks))
      .subscribe(() => this.due.next());
  }

  /** Call it once for all news of a poll. */
  start(): void {
    this.starts.next();
  }

  /** Call it after each read of the collection. It is in doubt while it is empty or could not be refreshed. */
  setDoubt(isInDoubt: boolean): void {
    if (isInDoubt || this.isInDoubt) this.start(); // once products are found, their messages may still be missing
    this.isInDoubt = isInDoubt;
  }
}
