import type { Provider } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import { NEVER, of, type Observable } from 'rxjs';
import { ZerlinService } from '../src/app/core/account/zerlin.service';
import { address } from './wallets';

interface ZerlinDouble {
  $address?: Observable<string>;
  $walletInitialize?: Observable<string>;
  $mined?: Observable<unknown>;
  /** Returns the part of the SDK's wallet that the test needs. */
  getWalletInstance?: (network: string) => Promise<unknown>;
  openReader?: (network: Network) => Promise<unknown>;
}

/** A `ZerlinService` without the SDK. By default the wallet is open. Its waits and their timeouts are the real ones. */
export function provideZerlin(double: ZerlinDouble = {}): Provider {
  const { waitForWallet, waitForAddress } = ZerlinService.prototype;
  return {
    provide: ZerlinService,
    useValue: {
      open: () => undefined,
      $address: of(address),
      $expectedAddress: double.$address ?? of(address),
      $walletInitialize: of('mainnet'),
      $mined: NEVER,
      waitForWallet,
      waitForAddress,
      home: 'mainnet',
      ...double,
    },
  };
}
