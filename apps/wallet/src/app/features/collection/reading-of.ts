import { catchError, map, of, startWith, type Observable } from 'rxjs';
import type { Reading } from '../certificates/held-certificate';

/** The states of a read. It logs a failure and emits it, and never fails itself. */
export const readingOf = <Value>(source: Observable<Value>): Observable<Reading<Value>> =>
  source.pipe(
    map((value): Reading<Value> => ({ status: 'current', value })),
    catchError((error: unknown) => {
      console.warn('A brand or a list of brands could not be read', error);
      return of<Reading<Value>>({ status: 'failed' });
    }),
    startWith<Reading<Value>>({ status: 'reading' }),
  );
