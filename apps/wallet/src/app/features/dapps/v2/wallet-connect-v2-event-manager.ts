import { inject } from '@angular/core';
import { NEVER, defer, lastValueFrom, retry, takeUntil, timer, type Observable } from 'rxjs';
import { AppModals } from '../modals/app-modals.service';
import { WalletConnectRequestHandlerService } from '../signing/wallet-connect-request-handler.service';
import { getSupportedChains } from './session-terms';
import { WalletConnectV2ModalService } from './wallet-connect-v2-modal.service';
import { WalletConnectV2Utils } from './wallet-connect-v2-utils.service';

/** What the answers to both protocols of WalletConnect 2 share. */
export abstract class WalletConnectV2EventManager {
  protected readonly modals = inject(AppModals);
  protected readonly modalService = inject(WalletConnectV2ModalService);
  protected readonly requestHandler = inject(WalletConnectRequestHandlerService);
  protected readonly utils = inject(WalletConnectV2Utils);

  /** Puts the request handler on a chain, given as CAIP-2 id, for the time of `carryOut`. */
  protected async prepareRequestHandler<T>(chain: string, carryOut: () => Promise<T>): Promise<T> {
    if (!getSupportedChains().includes(chain)) throw new Error(`Unsupported chain ${chain}`);
    return this.requestHandler.inTurn(chainIdOf(chain), carryOut);
  }
}

/**
 * Sends an answer until the relay has taken it, or the app has left: the library gives up after a minute, and at once
 * while the phone is offline. Rejects once the app no longer waits, or after 100 tries. An app usually waits 5 minutes.
 */
export async function untilDelivered(
  send: () => Promise<unknown>,
  isAwaited: () => boolean,
  $left: Observable<unknown> = NEVER,
): Promise<void> {
  const delay = (error: unknown) => {
    if (!isAwaited()) throw error;
    return timer(3000);
  };
  const $sent = defer(send).pipe(retry({ count: 100, delay }), takeUntil($left));
  await lastValueFrom($sent, { defaultValue: undefined });
}

export const chainIdOf = (chain: string): number => parseInt(chain.split(':')[1] ?? '', 10);

/** What an app is told of a failure. */
export const reasonOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));
