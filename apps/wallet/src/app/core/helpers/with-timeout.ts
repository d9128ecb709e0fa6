import { firstValueFrom, from, timeout } from 'rxjs';

/** The answer, or a failure when it doesn't come within so many milliseconds. */
export const withTimeout = <T>(time: number, answer: Promise<T>): Promise<T> =>
  firstValueFrom(from(answer).pipe(timeout(time)));
