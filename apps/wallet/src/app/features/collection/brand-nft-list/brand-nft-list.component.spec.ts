import { TestBed, type ComponentFixture } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import type { ProductListItem } from '@zerlinprivate/wallet-shared-components';
import { BehaviorSubject } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { provideZerlin } from '../../../../../test/zerlin';
import { ChainType } from '../../../../config/chain-types';
import { UserService } from '../../../core/account/user.service';
import { BrandNftListComponent } from './brand-nft-list.component';

const item = (certificateId: string, scanned = false) =>
  ({ certificateId, scanned, name: `Bag ${certificateId}`, imgurl: 'bag.png' }) as ProductListItem;

describe('BrandNftListComponent', () => {
  const chainType = new BehaviorSubject<ChainType>(ChainType.mainnet);
  let list: ComponentFixture<BrandNftListComponent>;

  beforeEach(() => {
    localStorage.setItem('pendingNfts', JSON.stringify([{ certificateId: 42, network: 'polygon' }]));
    TestBed.configureTestingModule({
      providers: [
        provideTranslateService(),
        provideZerlin(),
        { provide: UserService, useValue: { $chainType: { get: () => chainType } } },
      ],
    });
    list = TestBed.createComponent(BrandNftListComponent);
  });
  afterEach(() => localStorage.clear());

  const cards = async (selector = '.card') => {
    await list.whenStable();
    return [...(list.nativeElement as HTMLElement).querySelectorAll<HTMLElement>(selector)];
  };
  const names = (shown: HTMLElement[]) => shown.map((card) => card.querySelector('strong')?.textContent);

  it('marks what is still on its way to the wallet, on the chains that it works on', async () => {
    list.componentRef.setInput('subProducts', [item('42'), undefined, item('43')]);
    expect(names(await cards())).toEqual(['Bag 42', 'Bag 43']);
    expect(names(await cards('.pending'))).toEqual(['Bag 42']);

    chainType.next(ChainType.testnet);
    expect(await cards('.pending')).toEqual([]);
    chainType.next(ChainType.mainnet);
  });

  it('shows what was only scanned apart, and tells which card is tapped', async () => {
    const tapped: unknown[] = [];
    list.componentInstance.productClick.subscribe(({ certificateId }) => tapped.push(certificateId));
    list.componentRef.setInput('subProducts', [item('1', true), item('42')]);

    for (const card of await cards()) card.click();
    expect(tapped).toEqual(['42', '1']);
    expect(names(await cards('header ~ * .card'))).toEqual(['Bag 1']);
  });

  it('shows a card for each product while they load', async () => {
    list.componentRef.setInput('isLoading', true);
    expect(await cards()).toHaveLength(2);
  });
});
