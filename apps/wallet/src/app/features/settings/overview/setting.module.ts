import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { WalletConnectV2SettingsPage } from '../connected-apps/wallet-connect-v2-settings.page';
import { SettingPage } from './setting.page';

@NgModule({
  imports: [
    SettingPage,
    RouterModule.forChild([
      { path: '', component: SettingPage },
      { path: 'wallet-connect-v2', component: WalletConnectV2SettingsPage },
    ]),
  ],
})
export class SettingPageModule {}
