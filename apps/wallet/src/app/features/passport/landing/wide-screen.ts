import type { Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { fromEvent, map } from 'rxjs';

/** Whether the panel fits beside the passport. Follows the window. The layouts' style sheets ask for the same width. */
export function wideScreen(): Signal<boolean> {
  const query = matchMedia('(min-width: 1025px)');
  return toSignal(fromEvent(query, 'change').pipe(map(() => query.matches)), { initialValue: query.matches });
}
