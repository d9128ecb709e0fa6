import type { ICore, IRelayer } from '@walletconnect/types';
import {
  Subject,
  debounceTime,
  firstValueFrom,
  fromEvent,
  merge,
  startWith,
  switchMap,
  takeUntil,
  timer,
  type Observable,
} from 'rxjs';

/** In ms, before the relay is asked again after it has refused the wallet, as it does if the phone's clock is wrong. */
const pauseAfterRefusal = 30_000;

/** In ms. After that, the library itself sends a request again. */
const requestTimeout = 15_000;

/**
 * Connects to the relay anew at each return to the wallet: an iPhone can take a sleeping app's sockets away, and they
 * still look open. What is sent from then on waits for the new connection, and what was under way is sent again.
 */
export function connectAnew({ relayer }: ICore, $return: Observable<unknown>): void {
  const $renewed = new Subject<void>();
  const { request } = relayer;
  relayer.request = (call) => {
    const $tries = $renewed.pipe(takeUntil(timer(requestTimeout)), startWith(undefined));
    return firstValueFrom($tries.pipe(switchMap(() => request(call))));
  };
  // The library takes a refusal for final.
  const $refused = fromEvent(relayer.events, 'relayer_error').pipe(debounceTime(pauseAfterRefusal));
  merge($return, $refused).subscribe(() => {
    replaceConnection(relayer).catch(() => undefined); // the library tries again once the phone is online
    $renewed.next();
  });
}

/** The library's own way waits for the farewell of the old socket, and what it sends meanwhile is lost. */
function replaceConnection(relayer: IRelayer): Promise<void> {
  const { provider, subscriber } = relayer;
  if (provider.connection) {
    (relayer as unknown as { unregisterProviderListeners(): void }).unregisterProviderListeners();
    provider.disconnect().catch(() => undefined); // the socket no longer counts as open
    provider.events.emit('disconnect'); // an attempt to connect that is under way begins anew
  }
  void subscriber.stop();
  return relayer.transportOpen();
}
