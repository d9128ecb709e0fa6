import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { SettingPage } from './setting.page';

@NgModule({
  imports: [
    SettingPage,
    RouterModule.forChild([
      { path: '', component: SettingPage },
      {
        path: 'wallet-connect-v2',
        loadComponent: () =>
          import('../connected-apps/wallet-connect-v2-settings.page').then((m) => m.WalletConnectV2SettingsPage),
      },
    ]),
  ],
})
export class SettingPageModule {}
