import { TestBed } from '@angular/core/testing';
import { Platform } from '@ionic/angular';
import { BehaviorSubject, ReplaySubject } from 'rxjs';
import { beforeEach, expect, it } from 'vitest';
import { provideZerlin } from '../../../../test/zerlin';
import { ChainType } from '../../../config/chain-types';
import { UserService } from '../../core/account/user.service';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';
import { NavigationService } from '../../core/platform/navigation.service';
import { PageNetwork } from '../../core/platform/page-network';
import { NetworkWatemarkComponent } from './network-watemark.component';

const isHidden = new BehaviorSubject(false);
const chainType = new BehaviorSubject<ChainType>(ChainType.testnet);
const currentRoute = new BehaviorSubject('/tab/brand-list');
let $walletInitialize: ReplaySubject<string>;
let text: () => Promise<string>;

beforeEach(() => {
  isHidden.next(false);
  chainType.next(ChainType.testnet);
  currentRoute.next('/tab/brand-list');
  $walletInitialize = new ReplaySubject();
  TestBed.configureTestingModule({
    providers: [
      { provide: Platform, useValue: { ready: async () => 'dom' } },
      { provide: FeatureFlipService, useValue: { $isFeatureFlip: () => isHidden } },
      { provide: NavigationService, useValue: { currentRoute } },
      { provide: UserService, useValue: { $chainType: { get: () => chainType } } },
      provideZerlin({ $walletInitialize }),
    ],
  });
  const ribbon = TestBed.createComponent(NetworkWatemarkComponent);
  text = async () => {
    await ribbon.whenStable();
    return (ribbon.nativeElement as HTMLElement).textContent.trim();
  };
});

it('marks a wallet on the test chains once it is ready, unless the flip hides it', async () => {
  expect(await text()).toBe('');
  $walletInitialize.next('mainnet');
  expect(await text()).toBe('Demotestnet');
  isHidden.next(true);
  expect(await text()).toBe('');
  isHidden.next(false);
  chainType.next(ChainType.mainnet);
  expect(await text()).toBe('');
});

it('marks the certificates of the test chains and no others, wherever the wallet is, before it is ready', async () => {
  const pages = TestBed.inject(PageNetwork);
  pages.set('mumbai', '/product/1');
  pages.set('polygon', '/product/2');

  currentRoute.next('/product/1?from=link');
  expect(await text()).toBe('Demotestnet');
  currentRoute.next('/tab/brand-list');
  expect(await text()).toBe('');

  $walletInitialize.next('mainnet');
  currentRoute.next('/product/2');
  expect(await text()).toBe('');
  currentRoute.next('/tab/brand-list');
  expect(await text()).toBe('Demotestnet');
});
