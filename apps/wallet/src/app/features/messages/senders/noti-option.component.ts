import { Component, inject, input, signal, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import { DialogRef, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { addIcons } from 'ionicons';
import { close } from 'ionicons/icons';
import { ZerlinService } from '../../../core/account/zerlin.service';

export interface SenderOption {
  name: string;
  address: string;
  isAllowed: boolean;
  /** The transaction that changes `isAllowed` is pending. */
  modifying: boolean;
}

/** Lists who may write to the owner of a certificate, and lets the owner block them. */
@Component({
  selector: 'app-noti-option',
  imports: [IonButton, IonIcon, IonSkeletonText, IonToggle, TranslatePipe],
  templateUrl: './noti-option.component.html',
  styleUrl: './noti-option.component.scss',
})
export class NotiOptionComponent implements OnInit {
  readonly certificateId = input.required<string>();
  readonly network = input.required<Network>();

  readonly dialog = new DialogRef();

  private readonly toaster = inject(ToasterService);
  private readonly zerlin = inject(ZerlinService);

  protected readonly senders = signal<readonly SenderOption[]>([]);
  protected readonly state = signal<'loading' | 'loaded' | 'failed'>('loading');

  constructor() {
    addIcons({ close });
  }

  ngOnInit(): void {
    void this.load();
  }

  protected async load(): Promise<void> {
    this.state.set('loading');
    try {
      this.senders.set(await this.readSenders());
      this.state.set('loaded');
    } catch (error) {
      console.warn('The senders were not read', error);
      this.state.set('failed');
    }
  }

  protected async onToggle({ address }: SenderOption, toggle: IonToggle): Promise<void> {
    const sender = this.senders().find((sender) => sender.address === address);
    if (!sender) throw new Error('Sender not found');
    const isAllowed = !sender.isAllowed;

    this.change(address, { modifying: true });
    try {
      const { methods } = await this.zerlin.waitForWallet(this.network());
      await methods.setMessageAuthorizationFor(this.certificateId(), address, isAllowed);
      this.change(address, { isAllowed });
    } catch (error) {
      console.error('Error while changing message authorization', error);
      toggle.checked = sender.isAllowed; // the tap has already moved the toggle
      this.toaster.toastMessage('Error.GenericMessage');
    } finally {
      this.change(address, { modifying: false });
    }
  }

  protected async onClickClose(): Promise<void> {
    await this.dialog.close();
  }

  private async readSenders(): Promise<SenderOption[]> {
    const { methods } = await this.zerlin.waitForWallet(this.network());
    const query = { messageSenders: true, issuer: true };
    const { issuer, messageSenders } = await methods.getCertificate(this.certificateId(), '', query);
    // `getCertificate` does not reject for a part that it could not read, but leaves it out.
    if (!issuer || !messageSenders) throw new Error('The certificate was read only in part');
    const { address, data } = issuer.identity;
    return [{ name: data?.name ?? address, address, isAllowed: messageSenders[address] ?? false, modifying: false }];
  }

  private change(address: string, change: Partial<SenderOption>): void {
    this.senders.update((senders) =>
      senders.map((sender) => (sender.address === address ? { ...sender, ...change } : sender)),
    );
  }
}
