import { Injectable } from '@angular/core';
/* eslint-disable no-restricted-imports -- `Dialogs` is the wrapper around them */
import { AlertController } from '@ionic/angular/alert-controller';
import { ModalController } from '@ionic/angular/modal-controller';
import { PopoverController } from '@ionic/angular/popover-controller';
/* eslint-enable no-restricted-imports */

const kinds = ['Modal', 'Popover', 'Alert', 'ActionSheet'];

/** Each controller brings its whole Ionic component, so `Dialogs` loads this file after the first screen. */
@Injectable({ providedIn: 'root' })
export class OverlayControllers {
  readonly alerts = new AlertController();
  readonly modals = new ModalController();
  readonly popovers = new PopoverController();

  constructor() {
    for (const kind of kinds) {
      document.addEventListener(`ion${kind}DidPresent`, hideCovered);
      document.addEventListener(`ion${kind}WillDismiss`, hideCovered);
    }
  }
}

/** `presented` is Ionic's own mark of a dialog that is open, and not yet closing. */
type Dialog = Element & { presented: boolean };

/**
 * Leaves only the topmost dialog to screen readers. Ionic also leaves them the dialogs below it, and the page behind one
 * without a backdrop. When two dialogs close at once, it hides the page for ever, and keeps it from scrolling.
 */
function hideCovered(): void {
  const dialogs = document.querySelectorAll<Dialog>('ion-modal, ion-popover, ion-alert, ion-action-sheet');
  const layers = [document.querySelector('ion-app ion-router-outlet'), ...[...dialogs].filter((it) => it.presented)];
  for (const layer of layers) {
    if (layer === layers.at(-1)) layer?.removeAttribute('aria-hidden');
    else layer?.setAttribute('aria-hidden', 'true');
  }
  if (layers.length === 1) document.body.classList.remove('backdrop-no-scroll');
}
