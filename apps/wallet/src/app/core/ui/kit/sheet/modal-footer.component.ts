import { Component, output } from '@angular/core';
import { ModalCancelButtonComponent } from './modal-cancel-button.component';

/** The end of a sheet, with its close button. */
@Component({
  selector: 'app-modal-footer',
  imports: [ModalCancelButtonComponent],
  template: '<app-modal-cancel-button (click)="closeModal.emit()" />',
  styles: ':host { display: flex; justify-content: center; }',
})
export class ModalFooterComponent {
  readonly closeModal = output();
}
