import { Location } from '@angular/common';
import { Component, ContentChild, ContentChildren, ElementRef, QueryList, ViewChild, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IonTabs } from '@ionic/angular/common';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { followsCollection } from '../../core/platform/app-urls';
import { NavigationService } from '../../core/platform/navigation.service';

type Page = Parameters<IonTabs['onStackWillChange']>[0]['enteringView'];

/** What Ionic's outlet keeps to itself: the pages of all tabs. The one that is shown comes last. */
interface Stacks {
  activeView?: Page;
  views: Page[];
  insertView(page: Page, direction: string): Page[];
}

/**
 * Ionic's tabs for routed pages. Its own `ion-tabs` imports the index of all its components, which puts each one that
 * any page uses into the first screen. The base class needs the queries as plain fields.
 * It leaves it to the tab bar which of its buttons is selected.
 */
@Component({
  selector: 'ion-tabs',
  imports: [IonRouterOutlet],
  template: `
    <div #tabsInner class="tabs-inner">
      <ion-router-outlet
        tabs="true"
        (stackWillChange)="fixHeights(true); onStackWillChange($event)"
        (stackDidChange)="fixHeights(false)"
      />
    </div>
    <ng-content />
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
      display: flex;
      flex-direction: column;
      contain: layout size style;
    }

    .tabs-inner {
      position: relative;
      flex: 1;
      contain: layout size style;
    }
  `,
})
export class TabsComponent extends IonTabs {
  @ViewChild(IonRouterOutlet) outlet!: IonRouterOutlet;
  @ContentChild(IonTabBar) tabBar!: IonTabBar;
  @ContentChildren(IonTabBar) tabBars!: QueryList<IonTabBar>;
  /** The `ion-tab` elements, which only tabs without a router have. */
  readonly tabs = new QueryList<never>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly location = inject(Location);
  private readonly navigation = inject(NavigationService);
  private readonly router = inject(Router);

  override ngAfterViewInit(): void {
    super.ngAfterViewInit();
    this.keepOpenPages();
  }

  /**
   * Ionic ignores a tap on the open tab, even while another page is about to replace it. Such a tap has to end that
   * navigation: otherwise "Close" on the scan page and then "Scan" would lead to the collection.
   */
  override async select(tab: string | CustomEvent): Promise<boolean> {
    await this.navigation.stepBackStarted();
    const isShown = await (super.select(tab) ?? this.router.navigateByUrl(this.router.url));
    if (isShown) this.restoreWayBack();
    return isShown;
  }

  /**
   * Decides which pages stay open when another one is shown. Ionic takes each change of the tab for a step back: a page
   * that opens in another tab would end all that is open there, and one that is closed there would stay.
   */
  private keepOpenPages(): void {
    const stacks = this.outlet['stackCtrl'] as Stacks;
    const insertView = stacks.insertView.bind(stacks);
    stacks.insertView = (page, direction) => {
      const left = stacks.activeView;
      const isOtherTab = left?.stackId !== page.stackId;
      // Without a first page, the tab is one that no button returns to: its pages would pile up.
      const hasFirst = stacks.views.some((other) => other.stackId === page.stackId && this.isFirst(other));
      if (isOtherTab && hasFirst) direction = 'forward';
      insertView(page, this.isFirst(page) ? 'root' : direction); // nothing is below the first page

      const { trigger, extras } = this.router.currentNavigation() ?? {};
      const isClosed = (other: Page): boolean =>
        extras?.info === followsCollection
          ? other.stackId === page.stackId
          : trigger === 'popstate' && isOtherTab && other === left;
      const others = stacks.views.filter((other) => other !== page && (this.isFirst(other) || !isClosed(other)));
      stacks.views = [...others, page]; // Ionic drops the last one for a page that replaces it
      return stacks.views.slice();
    };
  }

  /** The first page of a tab is never closed. */
  private isFirst({ stackId, url }: Page): boolean {
    return [`${this.outlet.tabsPrefix}/${stackId}`, this.navigation.homeUrl].includes(url);
  }

  /**
   * Rebuilds the history after the tab bar has led back to a page, since the entry before it is that of the other tab.
   * The pages below it in its own tab come in between, so that back leads to them. If a link has started the app on a
   * page with none below, the tab's first page does.
   */
  private restoreWayBack(): void {
    const { views } = this.outlet['stackCtrl'] as Stacks;
    const tab = this.outlet.getActiveStackId();
    const pages = views.filter(({ stackId }) => stackId === tab);
    const urls = pages.map(({ url }) => url).with(-1, this.location.path(true));
    if (!pages.some((page) => this.isFirst(page))) urls.unshift(`${this.outlet.tabsPrefix}/${tab}`);
    const { navigationId } = this.location.getState() as { navigationId: number };
    for (const [index, url] of urls.entries()) {
      const state = { navigationId: navigationId - urls.length + index + 1 }; // Ionic tells back from forward by it
      if (index) this.location.go(url, '', state);
      else this.location.replaceState(url, '', state);
    }
  }

  /** The page that leaves does not move when the tab bar comes or goes with the next one. */
  protected fixHeights(isFixed: boolean): void {
    for (const page of this.element.querySelectorAll<HTMLElement>('ion-router-outlet > .ion-page')) {
      page.style.height = isFixed && page.offsetHeight ? `${page.offsetHeight}px` : '';
    }
  }
}
