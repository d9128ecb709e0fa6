import { Component, inject } from '@angular/core';
import { IonTabBar } from '@ionic/angular/ion-tab-bar';
import { IonTabButton } from '@ionic/angular/ion-tab-button';
import { TranslatePipe } from '@ngx-translate/core';
import { IconComponent, type IconConfig } from '../../core/ui/kit/icon.component';
import { TabBarService, type TabName } from './tab-bar.service';
import { TabsComponent } from './tabs.component';

const bare: IconConfig = { fontSize: 24, width: '24px', height: '24px', backgroundColor: 'transparent' };
const glyph = (name: IconConfig['name']): IconConfig => ({ ...bare, name });
const picture = (file: string): IconConfig => ({
  ...bare,
  borderRadius: '0',
  image: { url: `assets/icon/${file}.svg`, width: '24px', height: '24px' },
});

interface TabIcon {
  icon: IconConfig;
  /** The icon of the selected tab, if it is another one. */
  selected?: IconConfig;
}

/** The outlet of the tabs and their bar, in the redesigned look. */
@Component({
  selector: 'new-app-tab',
  imports: [IconComponent, IonTabBar, IonTabButton, TabsComponent, TranslatePipe],
  providers: [TabBarService],
  templateUrl: './new-tab.component.html',
  styleUrl: './new-tab.component.scss',
})
export class NewTabComponent {
  protected readonly bar = inject(TabBarService);

  private readonly icons: Record<TabName, TabIcon> = {
    'brand-list': { icon: glyph('icon-nft'), selected: glyph('icon-nft-actif') },
    'scan-full-page': { icon: glyph('icon-scan') },
    scan: { icon: picture('ic_scan_qr') },
    'scan-zozid': { icon: picture('ic_scan_qr') },
    brands: { icon: picture('ic_brands') },
    exchange: { icon: glyph('icon-exchange') },
    noti: { icon: glyph('icon-chat'), selected: glyph('icon-chat-actif') },
    setting: { icon: glyph('icon-settings'), selected: glyph('icon-settings-actif') },
  };
  private readonly unread = glyph('icon-unread');

  protected iconOf(tab: TabName): IconConfig {
    const { icon, selected = icon } = this.icons[tab];
    if (tab === this.bar.selectedTab()) return selected;
    return tab === 'noti' && this.bar.unreadMessages() ? this.unread : icon;
  }
}
