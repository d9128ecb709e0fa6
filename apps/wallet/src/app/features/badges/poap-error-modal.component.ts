import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../core/ui/modal-header/modal-header.component';

/** Shows an error of the badge service. Answers true for "retry". */
@Component({
  selector: 'app-poap-error-modal',
  imports: [ModalHeaderComponent, TranslatePipe],
  template: `
    <div class="modal-wallet-connect">
      <app-modal-header [config]="headerConfig()" />
      <div class="modal-body"></div>
      <div class="modal-actions--row">
        <button type="button" class="back-key" (click)="dialog.close(false)">
          {{ 'poapErrorModal.cancel' | translate }}
        </button>
        <button type="button" color="primary" (click)="dialog.close(true)">
          {{ 'poapErrorModal.retry' | translate }}
        </button>
      </div>
    </div>
  `,
})
export class PoapErrorModalComponent {
  /** Translation keys. */
  readonly title = input('');
  readonly message = input('');

  readonly dialog = new DialogRef<boolean>();

  protected readonly headerConfig = computed<ModalHeaderConfig>(() => ({
    logo: 'assets/imgs/error-icon.svg',
    title: this.title(),
    subtitle: { label: this.message(), verified: false },
  }));
}
