import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { NEVER, concat, of } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { provideZerlin } from '../../../../test/zerlin';
import { collectionUrl } from '../../core/platform/app-urls';
import { NavigationService } from '../../core/platform/navigation.service';
import { PoapService } from '../badges/poap.service';
import { leavesEmptyList } from './collection-urls';
import { IsMonoBrand } from './is-mono-brand.guard';
import { MyCertificatesService } from './my-certificates.service';

interface Wallet {
  issuers?: string[];
  status?: string;
  badges?: number | 'silent';
  isNew?: boolean;
}

function routerOf({ issuers = [], status = 'current', badges = 0, isNew }: Wallet): Router {
  const value = Object.fromEntries(issuers.map((issuer) => [issuer, [{}]]));
  const getAllMyCertificatesGroupedByIssuer = () => concat(of({ status, value }), NEVER);
  const getMyPoapNfts = () => (badges === 'silent' ? NEVER : of(Array<object>(badges).fill({})));
  return TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: 'tab/brand-list', pathMatch: 'full', canActivate: [IsMonoBrand], children: [] },
        { path: '**', children: [] },
      ]),
      provideZerlin(isNew ? { $address: of('') } : {}),
      { provide: MyCertificatesService, useValue: { getAllMyCertificatesGroupedByIssuer } },
      { provide: NavigationService, useValue: {} },
      { provide: PoapService, useValue: { getMyPoapNfts } },
    ],
  }).inject(Router);
}

describe('IsMonoBrand', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  it.each<[Wallet, string, number]>([
    [{ issuers: ['0xA'] }, '/brand-product-list/0xA', 0],
    [{ badges: 2 }, '/poap-nft-list', 0],
    [{}, '', 0],
    [{ issuers: ['0xA', '0xB'] }, '', 0],
    [{ issuers: ['0xA'], badges: 1 }, '', 0],
    [{ issuers: [''] }, '', 0],
    [{ issuers: ['0xA'], status: 'failed' }, '', 0],
    [{ issuers: ['0xA', '0xB'], status: 'reading', badges: 'silent' }, '', 0],
    [{ isNew: true, status: 'reading' }, '', 0],
    [{ issuers: ['0xA'], status: 'reading' }, '', 3000],
    [{ issuers: ['0xA'], badges: 'silent' }, '', 3000],
  ])('leads %j to the collection’s "%s" within %i ms', async (wallet, rest, time) => {
    const router = routerOf(wallet);
    void router.navigateByUrl(collectionUrl);
    await vi.advanceTimersByTimeAsync(time + 10);

    expect(router.url).toBe(collectionUrl + rest);
    expect(TestBed.inject(NavigationService).homeUrl).toBe(router.url);
  });

  it('waits no longer if the user taps again and again', async () => {
    const router = routerOf({ status: 'reading' });
    for (let taps = 0; taps < 3; taps++) {
      void router.navigateByUrl(collectionUrl);
      await vi.advanceTimersByTimeAsync(1100);
    }
    expect(router.url).toBe(collectionUrl);
  });

  it('does not lead back to a list that has found itself empty', async () => {
    const router = routerOf({ issuers: ['0xA'] });
    await router.navigateByUrl(collectionUrl);
    await router.navigateByUrl(collectionUrl);
    expect(router.url).toContain('0xA');

    await router.navigateByUrl(collectionUrl, { info: leavesEmptyList });
    expect(router.url).toBe(collectionUrl);
  });
});
