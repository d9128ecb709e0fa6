import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { ModalHeaderComponent } from '../modal-header.component';

const imports = [CustomizableModalWrapperComponent, ModalHeaderComponent, TranslatePipe];

/** Tells a visitor that the certificate is now theirs. */
@Component({
  selector: 'lib-request-ownership-success-modal',
  imports,
  template: `
    <lib-customizable-modal-wrapper ownWords>
      <lib-modal-header [heading]="'requestOwnershipModal.successTitle' | translate" />
      <p>{{ 'requestOwnershipModal.successMessage' | translate }}</p>
    </lib-customizable-modal-wrapper>
  `,
  styleUrl: './notice.scss',
})
export class RequestOwnershipSuccessModalComponent {}

/** Tells a visitor that the certificate could not be claimed. */
@Component({
  selector: 'lib-request-ownership-fail-modal',
  imports,
  template: `
    <lib-customizable-modal-wrapper ownWords>
      <lib-modal-header [heading]="'requestOwnershipModal.errorTitle' | translate" />
      <p>{{ 'requestOwnershipModal.errorMessage' | translate }}</p>
    </lib-customizable-modal-wrapper>
  `,
  styleUrl: './notice.scss',
})
export class RequestOwnershipFailModalComponent {}
