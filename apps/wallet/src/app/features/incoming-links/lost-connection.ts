import {
  NEVER,
  catchError,
  defer,
  delay,
  filter,
  finalize,
  fromEvent,
  map,
  merge,
  startWith,
  switchMap,
  timer,
  type MonoTypeOperatorFunction,
  type Observable,
} from 'rxjs';
import type { AppResume } from '../../core/native/app-resume';
import { UnreachableError, isOutage } from '../../core/platform/failures';

/** In ms. A phone is also offline while it wakes up or changes its network. */
const longestGap = 1500;

/** In ms. A newer link may be why the user returns, and it arrives a little later. */
const waitOnReturn = 500;

/** Fails once the phone is known to be offline. */
export const $offline: Observable<never> = merge(fromEvent(window, 'offline'), fromEvent(window, 'online')).pipe(
  startWith(undefined),
  switchMap(() => (navigator.onLine ? NEVER : timer(longestGap))),
  map(() => {
    throw new UnreachableError();
  }),
);

/**
 * Starts anew once the app has returned from the background: a phone cuts its requests off there, or leaves them without
 * an answer.
 */
export function repeatOnReturn<T>({ $pause, $resume }: AppResume): MonoTypeOperatorFunction<T> {
  return (source) =>
    defer(() => {
      let isAway = false;
      const pauses = $pause.subscribe(() => (isAway = true));
      return $resume.pipe(
        filter(() => isAway),
        delay(waitOnReturn),
        startWith(undefined),
        switchMap(() => {
          // The app may have left the foreground while this file was loading, or again during the wait.
          isAway = document.documentElement.classList.contains('is-paused');
          return source.pipe(
            catchError((error: unknown) => {
              if (isAway && isOutage(error)) return NEVER;
              throw error;
            }),
          );
        }),
        finalize(() => pauses.unsubscribe()),
      );
    });
}
