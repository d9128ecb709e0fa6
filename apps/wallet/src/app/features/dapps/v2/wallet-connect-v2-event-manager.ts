import { inject } from '@angular/core';
import { WalletConnectRequestHandlerService } from '../signing/wallet-connect-request-handler.service';
import { getSupportedChains } from './session-terms';
import { WalletConnectV2ModalService } from './wallet-connect-v2-modal.service';
import { WalletConnectV2Utils } from './wallet-connect-v2-utils.service';

/** What the answers to both protocols of WalletConnect 2 share. */
export abstract class WalletConnectV2EventManager {
  protected readonly modalService = inject(WalletConnectV2ModalService);
  protected readonly requestHandler = inject(WalletConnectRequestHandlerService);
  protected readonly utils = inject(WalletConnectV2Utils);

  /** Puts the request handler on a chain, given as CAIP-2 id, for the time of `carryOut`. */
  protected async prepareRequestHandler<T>(chain: string, carryOut: () => Promise<T>): Promise<T> {
    if (!getSupportedChains().includes(chain)) throw new Error(`Unsupported chain ${chain}`);
    return this.requestHandler.inTurn(chainIdOf(chain), carryOut);
  }
}

export const chainIdOf = (chain: string): number => parseInt(chain.split(':')[1] ?? '', 10);

/** What an app is told of a failure. */
export const reasonOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));
