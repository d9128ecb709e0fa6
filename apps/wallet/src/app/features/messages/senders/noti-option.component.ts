import { Component, inject, input, signal, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import { addIcons } from 'ionicons';
import { close } from 'ionicons/icons';
import { ZerlinService } from '../../../core/account/zerlin.service';

export interface SenderOption {
  name: string;
  address: string;
  isAllowed: boolean;
  /** A change of `isAllowed` is on its way to the chain. */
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

  private readonly modals = inject(ModalController);
  private readonly zerlin = inject(ZerlinService);

  protected readonly senders = signal<readonly SenderOption[]>([]);
  protected readonly loading = signal(true);

  constructor() {
    addIcons({ close });
  }

  async ngOnInit(): Promise<void> {
    const { methods } = await this.zerlin.getWalletInstance(this.network());
    const { issuer, messageSenders } = await methods.getCertificate(this.certificateId(), '', {
      messageSenders: true,
      issuer: true,
    });
    if (issuer && messageSenders) {
      const { address, data } = issuer.identity;
      const isAllowed = messageSenders[address] ?? false;
      this.senders.set([{ name: data?.name ?? address, address, isAllowed, modifying: false }]);
    }
    this.loading.set(false);
  }

  protected async onToggle({ address }: SenderOption, toggle: IonToggle): Promise<void> {
    const sender = this.senders().find((sender) => sender.address === address);
    if (!sender) throw new Error('Sender not found');
    const isAllowed = !sender.isAllowed;

    this.change(address, { modifying: true });
    try {
      const { methods } = await this.zerlin.getWalletInstance(this.network());
      await methods.setMessageAuthorizationFor(this.certificateId(), address, isAllowed);
      this.change(address, { isAllowed });
    } catch (error) {
      console.error('Error while changing message authorization', error);
      toggle.checked = sender.isAllowed; // the tap has moved it
    } finally {
      this.change(address, { modifying: false });
    }
  }

  protected async onClickClose(): Promise<void> {
    await this.modals.dismiss();
  }

  private change(address: string, change: Partial<SenderOption>): void {
    this.senders.update((senders) =>
      senders.map((sender) => (sender.address === address ? { ...sender, ...change } : sender)),
    );
  }
}
