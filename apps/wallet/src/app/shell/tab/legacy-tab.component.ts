import { Component, inject } from '@angular/core';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { TranslatePipe } from '@ngx-translate/core';
import { TabBarService, type TabName } from './tab-bar.service';
import { TabsComponent } from './tabs.component';

/** The outlet of the tabs and their bar, in the legacy look. */
@Component({
  selector: 'legacy-app-tab',
  imports: [IonTabBar, IonTabButton, TabsComponent, TranslatePipe],
  providers: [TabBarService],
  templateUrl: './legacy-tab.component.html',
  styleUrl: './legacy-tab.component.scss',
})
export class LegacyTabComponent {
  protected readonly bar = inject(TabBarService);

  protected readonly icons: Record<TabName, string> = {
    'brand-list': 'assets/icon/ic_product.svg',
    'scan-full-page': 'assets/icon/ic_scan_qr.svg',
    scan: 'assets/icon/ic_scan_qr.svg',
    'scan-zozid': 'assets/icon/ic_scan_qr.svg',
    brands: 'assets/icon/ic_brands.svg',
    exchange: 'assets/icon/ic_exchange.svg',
    noti: 'assets/icon/ic_message.svg',
    setting: 'assets/icon/ic_setting.svg',
  };
}
