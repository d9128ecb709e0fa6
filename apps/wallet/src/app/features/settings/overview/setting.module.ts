import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { loadLook } from '../../../core/platform/load-look';
import { SettingPage } from './setting.page';

@NgModule({
  imports: [
    SettingPage,
    RouterModule.forChild([
      {
        path: '',
        component: SettingPage,
        canActivate: [loadLook('newSettingsPage', () => import('./setting-new.component'))],
      },
      {
        path: 'wallet-connect-v2',
        loadComponent: () =>
          import('../connected-apps/wallet-connect-v2-settings.page').then((m) => m.WalletConnectV2SettingsPage),
      },
    ]),
  ],
})
export class SettingPageModule {}
