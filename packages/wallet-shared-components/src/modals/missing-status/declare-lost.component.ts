import { Component, input, linkedSignal, signal, type OnInit, type Signal } from '@angular/core';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { DialogRef } from '../../common/dialog-ref';
import type { LogScreen } from '../log-screen';
import { ModalHeaderComponent } from '../modal-header.component';

/** The switch by which an owner declares an item missing, or found again. */
@Component({
  imports: [CustomizableModalWrapperComponent, IonToggle, ModalHeaderComponent, TranslatePipe],
  template: `
    <lib-customizable-modal-wrapper ownWords>
      <lib-modal-header [heading]="'DeclareMissing.title' | translate" [answer]="current()" />
      @if (current() !== undefined) {
        <ion-toggle
          #missing
          justify="space-between"
          [checked]="current()"
          [disabled]="isSending()"
          (ionChange)="toggle(missing)"
        >
          {{ 'DeclareMissing.label' | translate }}
        </ion-toggle>
      }
    </lib-customizable-modal-wrapper>
  `,
  styleUrl: './declare-lost.component.scss',
})
export class DeclareLostComponent implements OnInit {
  /** For analytics only. */
  readonly certificateId = input<ZerlinTokenId>();
  readonly certificate = input<CertificateSummary>();
  /** The state on the chain. If it is a signal, the switch follows it. Without it there is no switch. */
  readonly isLost = input<boolean | Signal<boolean | undefined>>();
  /** Changes the status, and resolves with whether that has succeeded. If not, the switch goes back. */
  readonly onToggleLost = input<(isLost: boolean) => Promise<boolean>>();
  readonly logScreen = input<LogScreen>();

  /** Answers with the state of the switch. */
  readonly dialog = new DialogRef<boolean>();

  protected readonly current = linkedSignal(() => {
    const isLost = this.isLost();
    return typeof isLost === 'function' ? isLost() : isLost;
  });
  protected readonly isSending = signal(false);

  ngOnInit(): void {
    this.logScreen()?.('declare-lost', { certificateId: this.certificateId() });
  }

  protected async toggle(missing: IonToggle): Promise<void> {
    const isLost = missing.checked;
    this.current.set(isLost);
    this.isSending.set(true);
    if ((await this.dialog.during(async () => this.onToggleLost()?.(isLost))) === false) {
      this.current.set(!isLost);
      missing.checked = !isLost; // a quick failure comes before Angular has seen the change
    }
    this.isSending.set(false);
  }
}
