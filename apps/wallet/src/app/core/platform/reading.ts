import { catchError, map, of, scan, startWith, type MonoTypeOperatorFunction, type Observable } from 'rxjs';

/** The state of a read: loading, read or failed. Unless it is `current`, `value` is the last one read, if there is one. */
export interface Reading<Value> {
  status: 'reading' | 'current' | 'failed';
  value?: Value;
}

/** The states of a read. It logs a failure and emits it, and never fails itself. */
export const readingOf = <Value>(source: Observable<Value>): Observable<Reading<Value>> =>
  source.pipe(
    map((value): Reading<Value> => ({ status: 'current', value })),
    catchError((error: unknown) => {
      console.warn('Could not be read', error);
      return of<Reading<Value>>({ status: 'failed' });
    }),
    startWith<Reading<Value>>({ status: 'reading' }),
  );

/** Keeps what was read on the page during the next read, and if that fails. */
export const keepLastValue = <Value>(): MonoTypeOperatorFunction<Reading<Value>> =>
  scan((last, next) => (next.status === 'current' ? next : { ...next, value: next.value ?? last.value }));
