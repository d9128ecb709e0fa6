import { Component, DOCUMENT, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { exhaustMap, timer } from 'rxjs';
import { pathOf } from '../../../core/platform/app-urls';
import { BrowserService } from '../../../core/platform/browser.service';
import { whileShown } from '../../../core/platform/while-shown';
import { tellIfNotOpened } from '../../../core/ui/tell-if-not-opened';
import { ConnectedApps } from '../../dapps/connected-apps.service';

/** The dApp needs a moment to hear that its session has ended. */
const timeToDisconnect = 500;

/** The session of WalletConnect 1, and the way to those of version 2. */
@Component({
  selector: 'app-connected-apps',
  imports: [TranslatePipe],
  templateUrl: './connected-apps.component.html',
  styleUrls: ['../rows.scss', './connected-apps.component.scss'],
})
export class ConnectedAppsComponent {
  private readonly browser = inject(BrowserService);
  private readonly connectedApps = inject(ConnectedApps);
  private readonly document = inject(DOCUMENT);
  private readonly navigation = inject(NavController);
  private readonly toaster = inject(ToasterService);

  /** Read again each second: apps come, go and change the chain while these tools stay open. */
  protected readonly session = toSignal(
    whileShown(pathOf(inject(Router).url), () => timer(0, 1000).pipe(exhaustMap(() => this.readSession()))),
  );

  private async readSession() {
    try {
      const session = await (await this.connectedApps.firstVersion()).getDevToolsInfos();
      return { ...session, explorerLink: await session.getAddrExplorerUrl() };
    } catch (error) {
      console.warn('The session of WalletConnect 1 was not read', error);
      return undefined;
    }
  }

  protected onWCExplorerLink(link: string): void {
    void tellIfNotOpened(this.toaster, this.browser.openBrowser(link));
  }

  protected onWCDisconnect(disconnect: () => void): void {
    disconnect();
    setTimeout(() => this.document.location.reload(), timeToDisconnect);
  }

  protected navigateToWalletConnectV2Settings(): void {
    void this.navigation.navigateForward('/setting/wallet-connect-v2');
  }
}
