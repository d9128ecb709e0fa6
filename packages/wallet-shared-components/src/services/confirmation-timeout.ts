import { UnconfirmedError } from '@zerlin/zerlinjs/unreachable';
import { firstValueFrom, from, interval, skip, take, takeUntil, throwIfEmpty } from 'rxjs';

/**
 * Milliseconds for which the user waits for a transaction. The SDK itself waits for over twelve minutes, so the
 * transaction can still succeed afterwards.
 */
export const confirmationTimeout = 90_000;

const tick = 1000;

/** Emits once that time is over. It counts ticks, because a phone that sleeps may not even have sent the transaction. */
export const confirmationTimer = () => interval(tick).pipe(skip(confirmationTimeout / tick - 1), take(1));

/** Settles like the transaction, or rejects with an `UnconfirmedError`. */
export const untilConfirmed = <T>(transaction: Promise<T>): Promise<T> =>
  firstValueFrom(
    from(transaction).pipe(
      takeUntil(confirmationTimer()),
      throwIfEmpty(() => new UnconfirmedError()),
    ),
  );
