import { DOCUMENT, Injectable, inject } from '@angular/core';
import { App } from '@capacitor/app';
import { Platform } from '@ionic/angular/platform';

const dialogs = ['ion-alert', 'ion-modal', 'ion-popover', 'ion-action-sheet'];

/** The back key, or gesture, of an Android phone. */
@Injectable({ providedIn: 'root' })
export class BackKey {
  private readonly document = inject(DOCUMENT);
  private readonly platform = inject(Platform);

  /** A dialog takes the key for itself: it closes, or stays when it waits for an answer. */
  follow(goBack: () => void): void {
    const open = dialogs.map((name) => `${name}:not(.overlay-hidden)`).join();
    // The framework's own use of the key has priority 0. It knows no way out of the app.
    this.platform.backButton.subscribeWithPriority(1, () => {
      if (!this.document.querySelector(open)) goBack();
    });
  }

  /** Shows the phone's home screen. The app goes on behind it. */
  leaveApp(): void {
    void App.minimizeApp();
  }
}
