import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, of } from 'rxjs';
import { describe, expect, it, vi } from 'vitest';
import { provideZerlin } from '../../../../test/zerlin';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';
import { NavigationService } from '../../core/platform/navigation.service';
import { TabsService } from '../../core/platform/tabs.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { NotificationService } from '../../features/messages/notification.service';
import { TabBarService } from './tab-bar.service';

function openBar(...flipsOn: string[]) {
  const currentRoute = new BehaviorSubject('/tab/brand-list');
  const logEvent = vi.fn();
  const flips = {
    $features: () => of(flipsOn.map((name) => ({ name, activated: true }))),
    $isFeatureFlip: (name: string) => of(flipsOn.includes(name)),
  };
  const bar = TestBed.configureTestingModule({
    providers: [
      TabBarService,
      provideZerlin(),
      { provide: EventLoggerService, useValue: { logEvent } },
      { provide: FeatureFlipService, useValue: flips },
      { provide: NotificationService, useValue: { $getUnreadNotification: () => of([]) } },
      { provide: NavigationService, useValue: { currentRoute } },
    ],
  }).inject(TabBarService);
  return { bar, currentRoute, logEvent };
}

const enterPage = () => document.dispatchEvent(new Event('ionViewWillEnter'));

describe('TabBarService', () => {
  it.each([
    [[], 'scan'],
    [['scanFullScreen'], 'scan-full-page'],
    [['scanFullScreen', 'zozid'], 'scan-zozid'],
    [['brandsList', 'exchange'], 'scan brands exchange'],
  ])('with the flips %j has the tabs "%s" in the middle', (flips, middle) => {
    const tabs = openBar(...flips).bar.tabs();
    expect(tabs.map(({ name }) => name).join(' ')).toBe(`brand-list ${middle} noti setting`);
  });

  it.each([
    ['/tab/scan-full-page', 'scan-full-page'],
    ['/tab/scan/product-detail/mainnet/12/abc/requestOwnership', 'scan-full-page'],
    ['/tab/noti?from=push', 'noti'],
  ])('at %s the tab %s is lit', (url, tab) => {
    const { bar, currentRoute } = openBar('scanFullScreen');
    currentRoute.next(url);
    expect(bar.selectedTab()).toBe(tab);
  });

  it.each([
    [[], 'scan-full-page', '', true],
    [[], 'brand-list', '/product-detail/mainnet/12', false],
    [['newProductDetail'], 'brand-list', '/product-detail/mainnet/12', true],
    [['newProductDetail'], 'brand-list', '?from=scan', false],
  ])('with the flips %j at /tab/%s%s is hidden: %s', (flips, tab, rest, isHidden) => {
    const { bar, currentRoute, logEvent } = openBar(...flips);
    bar.onTabChange(tab);
    currentRoute.next(`/tab/${tab}${rest}`);
    expect(bar.hideTabs()).toBe(false); // the page before is still on the screen
    enterPage();

    expect(bar.hideTabs()).toBe(isHidden);
    expect(logEvent.mock.calls).toEqual([['tabChange', { tab }]]);
  });

  it('hides at a page’s request, until the next navigation', () => {
    const { bar, currentRoute } = openBar();
    bar.onTabChange('brand-list');

    TestBed.inject(TabsService).setHidden(true);
    expect(bar.hideTabs()).toBe(true);
    currentRoute.next('/tab/brand-list');
    enterPage();
    expect(bar.hideTabs()).toBe(false);
  });

  it('stays hidden for a page that asks for it before it is shown', () => {
    const { bar, currentRoute } = openBar();
    bar.onTabChange('brand-list');
    currentRoute.next('/tab/brand-list/product-detail/mainnet/12');

    TestBed.inject(TabsService).setHidden(true);
    enterPage();
    expect(bar.hideTabs()).toBe(true);
  });
});
