import { Component, DestroyRef, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent } from '@zerlinprivate/wallet-shared-components/modal-header';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';

/** Thanks for a request, and closes its dialog after a while. */
@Component({
  selector: 'app-ask-for-brand-success',
  imports: [ModalHeaderComponent, TranslatePipe],
  template: `
    <lib-modal-header [heading]="'ZerlinBrandsList.askForBrandSuccessTitle' | translate" />
    <p>{{ 'ZerlinBrandsList.askForBrandSuccessDescription' | translate: { brand: brandName() } }}</p>
  `,
  styleUrl: './ask-for-brand.scss',
})
export class AskForBrandSuccessComponent {
  readonly brandName = input.required<string>();

  private readonly dialog = new DialogRef();

  constructor() {
    inject(EventLoggerService).logScreen('ask-for-brand-success');
    const closing = setTimeout(() => void this.dialog.close(), 5000);
    inject(DestroyRef).onDestroy(() => clearTimeout(closing));
  }
}
