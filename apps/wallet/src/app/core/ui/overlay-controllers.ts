import { Injectable } from '@angular/core';
/* eslint-disable no-restricted-imports -- `Dialogs` is the wrapper around them */
import { AlertController } from '@ionic/angular/alert-controller';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
/* eslint-enable no-restricted-imports */

/** Each controller brings its whole Ionic component, so `Dialogs` loads this file after the first screen. */
@Injectable({ providedIn: 'root' })
export class OverlayControllers {
  readonly alerts = new AlertController();
  readonly modals = new ModalController();
  readonly popovers = new PopoverController();
}
