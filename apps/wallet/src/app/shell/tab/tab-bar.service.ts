import { Injectable, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Subject, combineLatest, fromEvent, map, merge, of, race, switchAll, timer } from 'rxjs';
import { chains } from '../../../config/chain-types';
import type { FeatureFlipEntry } from '../../../config/feature-flips';
import { ZerlinService } from '../../core/account/zerlin.service';
import { FeatureFlipService } from '../../core/platform/feature-flip.service';
import { NavigationService } from '../../core/platform/navigation.service';
import { scanTabOf } from '../../core/platform/scan-tab';
import { TabsService } from '../../core/platform/tabs.service';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { NotificationService } from '../../features/messages/notification.service';

/** A tab's name is its path under `/tab`. */
export type TabName =
  'brand-list' | 'scan-full-page' | 'scan' | 'scan-zozid' | 'brands' | 'exchange' | 'noti' | 'setting';

interface Tab {
  name: TabName;
  /** A translation key. */
  label: string;
}

/** Which tabs a bar has, which is selected, and when the bar is hidden. Each bar provides its own instance. */
@Injectable()
export class TabBarService {
  private readonly eventLogger = inject(EventLoggerService);
  private readonly flips = inject(FeatureFlipService);
  private readonly $url = inject(NavigationService).currentRoute;
  private readonly switchedTo = new Subject<string>();

  readonly tabs = toSignal(
    this.flips.$features().pipe(map((flips) => tabsFor(flips.filter(({ activated }) => activated)))),
    { initialValue: [] },
  );
  private readonly openTab = toSignal(this.$url.pipe(map((url) => url.split(/[/?#]/).filter(Boolean)[1])));
  /** A scanned passport may be in the tab of another scan page, which has no button. */
  readonly selectedTab = computed(() => {
    const tab = this.openTab();
    return tab && isScanTab(tab) ? this.tabs().find(({ name }) => isScanTab(name))?.name : tab;
  });
  readonly chainLogo = toSignal(inject(ZerlinService).$walletInitialize.pipe(map((network) => chains[network].logo)));
  readonly unreadMessages = toSignal(
    inject(NotificationService)
      .$getUnreadNotification()
      .pipe(map(({ length }) => length)),
    { initialValue: 0 },
  );

  /** A page's request holds until the next navigation, also if it comes before the page is shown. */
  readonly hideTabs = toSignal(
    merge(
      inject(TabsService).hideTabsMenu.pipe(map((isHidden) => of(isHidden))),
      combineLatest([this.switchedTo, this.$url, this.flips.$isFeatureFlip('newProductDetail')]).pipe(
        map(([tab, url, isRedesigned]) => tab === 'scan-full-page' || (isRedesigned && isPassport(url))),
        map((isHidden) => nextPageEnters().pipe(map(() => isHidden))), // sooner, it would shift the former page
      ),
    ).pipe(switchAll()),
    { initialValue: false },
  );

  onTabChange(tab: string): void {
    this.eventLogger.logEvent('tabChange', { tab });
    this.switchedTo.next(tab);
  }
}

const isScanTab = (tab: string): boolean => tab.startsWith('scan');

const nextPageEnters = () => race(fromEvent(document, 'ionViewWillEnter', { capture: true }), timer(500));

const isPassport = (url: string): boolean => /product-detail|poap-detail|pending/.test(url);

function tabsFor(flipsOn: FeatureFlipEntry[]): Tab[] {
  const ifOn = (flip: string, tab: Tab): Tab[] => (flipsOn.some(({ name }) => name === flip) ? [tab] : []);
  const scan = scanTabOf(flipsOn);
  return [
    { name: 'brand-list', label: 'Tab.product' },
    { name: scan, label: scan === 'scan-zozid' ? 'Tab.scanZozid' : 'Tab.scan' },
    ...ifOn('brandsList', { name: 'brands', label: 'Tab.brands' }),
    ...ifOn('exchange', { name: 'exchange', label: 'Tab.exchange' }),
    { name: 'noti', label: 'Tab.notifications' },
    { name: 'setting', label: 'Tab.setting' },
  ];
}
