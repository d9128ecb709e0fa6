import { TimeoutError, elementAt, firstValueFrom, from, interval, takeUntil, throwIfEmpty } from 'rxjs';

/**
 * Milliseconds for which the user waits for a transaction. The SDK itself waits for over twelve minutes, so the
 * transaction can still succeed afterwards.
 */
export const confirmationTimeout = 90_000;

const tick = 1000;

/** Emits once that time is over. It counts ticks, because a phone that sleeps may not even have sent the transaction. */
export const $confirmationTimeout = interval(tick).pipe(elementAt(confirmationTimeout / tick - 1));

/** Settles like the transaction, or rejects with a `TimeoutError`, which means that it may still succeed. */
export const untilConfirmed = <T>(transaction: Promise<T>): Promise<T> =>
  firstValueFrom(
    from(transaction).pipe(
      takeUntil($confirmationTimeout),
      throwIfEmpty(() => new TimeoutError()),
    ),
  );
