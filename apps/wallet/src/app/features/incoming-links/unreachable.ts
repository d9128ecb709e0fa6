import {
  NEVER,
  defer,
  delay,
  finalize,
  firstValueFrom,
  from,
  fromEvent,
  map,
  merge,
  retry,
  startWith,
  switchMap,
  timer,
  type MonoTypeOperatorFunction,
  type Observable,
} from 'rxjs';
import type { AppResume } from '../../core/native/app-resume';
import { UnreachableError, isOutage } from './link-errors';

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

/** A phone cuts off an app in the background, so what could not be reached from there is tried again on return. */
export function retryOnReturn<T>({ $pause, $resume }: AppResume): MonoTypeOperatorFunction<T> {
  return (source) =>
    defer(() => {
      let returned: Promise<void> | undefined;
      const pauses = $pause.subscribe(() => (returned = firstValueFrom($resume)));
      const again = (error: unknown): Observable<void> => {
        if (!returned || !isOutage(error)) throw error;
        const $returned = from(returned);
        returned = undefined;
        return $returned.pipe(delay(waitOnReturn));
      };
      return source.pipe(
        retry({ delay: again }),
        finalize(() => pauses.unsubscribe()),
      );
    });
}
