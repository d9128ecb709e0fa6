import { TestBed } from '@angular/core/testing';
import { Platform } from '@ionic/angular';
import { BehaviorSubject, ReplaySubject } from 'rxjs';
import { expect, it } from 'vitest';
import { provideZerlin } from '../../../../test/zerlin';
import { ChainType } from '../../../config/chain-types';
import { UserService } from '../../core/account/user.service';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';
import { NetworkWatemarkComponent } from './network-watemark.component';

it('marks a wallet on the test chains once it is ready, unless the flip hides it', async () => {
  const isHidden = new BehaviorSubject(false);
  const chainType = new BehaviorSubject<ChainType>(ChainType.testnet);
  const $walletInitialize = new ReplaySubject<string>();
  TestBed.configureTestingModule({
    providers: [
      { provide: Platform, useValue: { ready: async () => 'dom' } },
      { provide: FeatureFlipService, useValue: { $isFeatureFlip: () => isHidden } },
      { provide: UserService, useValue: { $chainType: { get: () => chainType } } },
      provideZerlin({ $walletInitialize }),
    ],
  });
  const ribbon = TestBed.createComponent(NetworkWatemarkComponent);
  const text = async () => {
    await ribbon.whenStable();
    return (ribbon.nativeElement as HTMLElement).textContent.trim();
  };

  expect(await text()).toBe('');
  $walletInitialize.next('mainnet');
  expect(await text()).toBe('Demotestnet');
  isHidden.next(true);
  expect(await text()).toBe('');
  isHidden.next(false);
  chainType.next(ChainType.mainnet);
  expect(await text()).toBe('');
});
