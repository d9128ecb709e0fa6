import { Component, inject, signal } from '@angular/core';
import type { ViewDidEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { PairingTypes, SessionTypes } from '@walletconnect/types';
import { addIcons } from 'ionicons';
import { sendOutline, trashOutline } from 'ionicons/icons';
import { withTimeout } from '../../../core/helpers/with-timeout';
import { BackHeaderComponent } from '../../../core/ui/back-header.component';
import { siteLine } from '../../dapps/modals/site';
import { endSession, liveSessions } from '../../dapps/v2/end-session';
import { readPeer } from '../../dapps/v2/peer';
import { WalletConnectV2Utils } from '../../dapps/v2/wallet-connect-v2-utils.service';

/** How long the other side has to answer a ping. */
const pingTimeout = 30_000;

/** For developers, and so in English only: what the wallet keeps of the apps that speak WalletConnect 2. */
@Component({
  selector: 'app-wallet-connect-v2-settings',
  imports: [BackHeaderComponent, IonContent, IonIcon],
  templateUrl: './wallet-connect-v2-settings.page.html',
  styleUrl: './wallet-connect-v2-settings.page.scss',
})
export class WalletConnectV2SettingsPage implements ViewDidEnter {
  private readonly utils = inject(WalletConnectV2Utils);

  protected readonly initialized = signal(false);
  protected readonly pairings = signal<PairingTypes.Struct[]>([]);
  protected readonly sessions = signal<SessionTypes.Struct[]>([]);

  constructor() {
    addIcons({ sendOutline, trashOutline });
  }

  async ionViewDidEnter(): Promise<void> {
    try {
      this.loadPairings(); // fails unless the client was started, which must not happen here
      await this.loadSessions();
      this.initialized.set(true);
    } catch (error) {
      console.error('[WCV2] Error while loading WCV2 settings', error);
    }
  }

  protected nameOf(metadata: unknown): string | undefined {
    return siteLine(readPeer({ metadata }).name, false)?.label;
  }

  protected loadPairings(): void {
    this.pairings.set([...this.utils.getCore().pairing.getPairings()]);
  }

  protected async loadSessions(): Promise<void> {
    const { sign } = await this.utils.getClient();
    this.sessions.set(liveSessions(sign));
  }

  protected async pingPairing({ topic }: PairingTypes.Struct): Promise<void> {
    console.info(`[WCV2] Pinging topic ${topic}`);
    try {
      await withTimeout(pingTimeout, this.utils.getCore().pairing.ping({ topic }));
      console.info(`[WCV2] Successfully pinged topic ${topic}`);
      alert('Ping succeeded');
    } catch (error) {
      console.error(`[WCV2] Could not ping topic ${topic}`, error);
      alert(`Ping failed\n${error instanceof Error ? error.message : String(error)}`);
    }
  }

  protected async deletePairing({ topic }: PairingTypes.Struct): Promise<void> {
    await this.utils.getCore().pairing.disconnect({ topic });
    this.loadPairings();
  }

  protected async deleteSession({ topic }: SessionTypes.Struct): Promise<void> {
    const { sign } = await this.utils.getClient();
    await endSession(sign, topic);
    await this.loadSessions();
  }
}
