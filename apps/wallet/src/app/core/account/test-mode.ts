import { inject, type Signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { map } from 'rxjs';
import { ChainType } from '../../../config/chain-types';
import { UserService } from './user.service';

/** Whether the lists show the certificates of the test networks, in place of the real ones. */
export const injectTestMode = (): Signal<boolean | undefined> =>
  toSignal(
    inject(UserService)
      .$chainType.get()
      .pipe(map((chainType) => chainType === ChainType.testnet)),
  );
