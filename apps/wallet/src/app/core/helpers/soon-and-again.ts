import { repeat, timer, type Observable } from 'rxjs';

/** Milliseconds before the first silent read of what is not known. The pauses double up to the longest one. */
const firstPause = 5000;
const longestPause = 60_000;

/** Says when something that could not be read is asked for again in silence. It never ends by itself. */
export const $soonAndAgain: Observable<unknown> = timer(firstPause).pipe(
  repeat({ delay: (reads) => timer(Math.min(firstPause * 2 ** reads, longestPause)) }),
);
