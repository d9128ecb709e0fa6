import { Component, inject, input } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { environment } from '../../../../../environments/environment';
import { blackButton } from '../../../../core/ui/kit/black-button';
import { ButtonComponent } from '../../../../core/ui/kit/button.component';
import { SheetComponent, type SheetHeader } from '../../../../core/ui/kit/sheet/sheet.component';

/** By a link, for a receiver who has this app, or to a typed address. */
export type TransferChoice = 'transferWithZerlin' | 'transferAnyAddress';

/** Asks the owner how to pass the certificate on. */
@Component({
  selector: 'app-transfer-choice-modal',
  imports: [ButtonComponent, SheetComponent, TranslatePipe],
  template: `
    <app-sheet ownWords [header]="header()">
      <p [innerHTML]="'TransferCertificate.transferChoice' | translate: { appName }"></p>
      <app-button [button]="transferOwnershipWithZerlinButton" (clickEvent)="dialog.close('transferWithZerlin')" />
      <app-button [button]="transferOwnershipButton" (clickEvent)="dialog.close('transferAnyAddress')" />
    </app-sheet>
  `,
  styleUrl: './transfer.scss',
})
export class TransferChoiceModalComponent {
  readonly header = input<SheetHeader>();

  readonly dialog = new DialogRef<TransferChoice>();

  private readonly translate = inject(TranslateService);
  protected readonly appName = environment.appDisplayName;
  protected readonly transferOwnershipWithZerlinButton = blackButton(
    this.text('transferWithZerlin').replace('{{appName}}', this.appName),
  );
  protected readonly transferOwnershipButton = blackButton(this.text('transferToAnyAddress'));

  private text(key: string): string {
    return this.translate.instant(`TransferCertificate.${key}`) as string;
  }
}
