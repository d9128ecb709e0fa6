import { Component, inject, signal } from '@angular/core';
import type { ViewDidEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { sendOutline, trashOutline } from 'ionicons/icons';
import { BackHeaderComponent } from '../../../core/ui/back-header.component';
import { ModalHeaderComponent } from '../../../core/ui/modal-header/modal-header.component';
import { ConnectionsService, type Pairing, type Session } from '../../dapps/v2/connections.service';

/** For developers, and so in English only: what the wallet keeps of the apps that speak WalletConnect 2. */
@Component({
  selector: 'app-wallet-connect-v2-settings',
  imports: [BackHeaderComponent, IonContent, IonIcon, ModalHeaderComponent],
  templateUrl: './wallet-connect-v2-settings.page.html',
  styleUrl: './wallet-connect-v2-settings.page.scss',
})
export class WalletConnectV2SettingsPage implements ViewDidEnter {
  private readonly connections = inject(ConnectionsService);

  protected readonly initialized = signal(false);
  protected readonly pairings = signal<Pairing[]>([]);
  protected readonly sessions = signal<Session[]>([]);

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

  protected loadPairings(): void {
    this.pairings.set(this.connections.pairings());
  }

  protected async loadSessions(): Promise<void> {
    this.sessions.set(await this.connections.sessions());
  }

  protected async pingPairing({ topic }: Pairing): Promise<void> {
    console.info(`[WCV2] Pinging topic ${topic}`);
    try {
      await this.connections.pingPairing(topic);
      console.info(`[WCV2] Successfully pinged topic ${topic}`);
      alert('Ping succeeded');
    } catch (error) {
      console.error(`[WCV2] Could not ping topic ${topic}`, error);
      alert(`Ping failed\n${error instanceof Error ? error.message : String(error)}`);
    }
  }

  protected async deletePairing({ topic }: Pairing): Promise<void> {
    await this.connections.deletePairing(topic);
    this.loadPairings();
  }

  protected async deleteSession({ topic }: Session): Promise<void> {
    await this.connections.deleteSession(topic);
    await this.loadSessions();
  }
}
