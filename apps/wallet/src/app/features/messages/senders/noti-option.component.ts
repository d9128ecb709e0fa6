import { Component, inject, input, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSkeletonText } from '@ionic/angular/ion-skeleton-text';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import { AuthorDoubt, DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { AuthorDoubtComponent } from '@zerlinprivate/wallet-shared-components/tiles';
import { addIcons } from 'ionicons';
import { close } from 'ionicons/icons';
import { MessageSenderService } from './message-sender.service';

function doubtOfSender(): AuthorDoubt {
  const { sender } = inject(MessageSenderService);
  return () => sender()?.doubt;
}

/** Says who may write to the owner of a certificate, and lets the owner block them. */
@Component({
  selector: 'app-noti-option',
  imports: [AuthorDoubtComponent, IonButton, IonIcon, IonSkeletonText, IonToggle, TranslatePipe],
  providers: [MessageSenderService, { provide: AuthorDoubt, useFactory: doubtOfSender }],
  templateUrl: './noti-option.component.html',
  styleUrl: './noti-option.component.scss',
})
export class NotiOptionComponent implements OnInit {
  readonly certificateId = input.required<string>();
  readonly network = input.required<Network>();

  protected readonly dialog = new DialogRef();
  protected readonly senders = inject(MessageSenderService);

  constructor() {
    addIcons({ close });
  }

  ngOnInit(): void {
    this.load();
  }

  protected load(): void {
    void this.senders.load(this.certificateId(), this.network());
  }

  protected change(toggle: IonToggle): void {
    void this.dialog.during(() => this.senders.change(this.certificateId(), this.network(), toggle));
  }
}
