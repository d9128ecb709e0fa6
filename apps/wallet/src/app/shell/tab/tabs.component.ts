import { Component, ContentChild, ContentChildren, ElementRef, QueryList, ViewChild, inject } from '@angular/core';
import { Router } from '@angular/router';
import { IonTabs } from '@ionic/angular/common';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { NavigationService } from '../../core/platform/navigation.service';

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
  private readonly navigation = inject(NavigationService);
  private readonly router = inject(Router);

  /**
   * Ionic ignores a tap on the open tab, even while another page is about to replace it. Such a tap has to end that
   * navigation: otherwise "Close" on the scan page and then "Scan" would lead to the collection.
   */
  override async select(tab: string | CustomEvent): Promise<boolean> {
    await this.navigation.stepBackStarted();
    return super.select(tab) ?? this.router.navigateByUrl(this.router.url);
  }

  /** The page that leaves does not move when the tab bar comes or goes with the next one. */
  protected fixHeights(isFixed: boolean): void {
    for (const page of this.element.querySelectorAll<HTMLElement>('ion-router-outlet > .ion-page')) {
      page.style.height = isFixed && page.offsetHeight ? `${page.offsetHeight}px` : '';
    }
  }
}
