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
    for (const kind of kinds) document.addEventListener(`ion${kind}DidDismiss`, ({ target }) => uncoverPage(target));
  }
}

/** When two dialogs close at once, Ionic leaves the page hidden from screen readers, and unable to scroll. */
function uncoverPage(closed: EventTarget | null): void {
  const dialogs = document.querySelectorAll('ion-modal, ion-popover, ion-alert, ion-action-sheet');
  if ([...dialogs].some((dialog) => dialog !== closed && !dialog.matches('.overlay-hidden'))) return;
  document.querySelector('ion-app ion-router-outlet')?.removeAttribute('aria-hidden');
  document.body.classList.remove('backdrop-no-scroll');
}
