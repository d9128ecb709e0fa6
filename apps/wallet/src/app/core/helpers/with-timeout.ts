import { firstValueFrom, from, timeout } from 'rxjs';

/** Rejects with a `TimeoutError` unless the promise settles within `time` milliseconds. */
export const withTimeout = <T>(time: number, answer: Promise<T>): Promise<T> =>
  firstValueFrom(from(answer).pipe(timeout(time)));
