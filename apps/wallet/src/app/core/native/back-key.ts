import { DOCUMENT, Injectable, inject } from '@angular/core';
import { App } from '@capacitor/app';
import { Platform } from '@ionic/angular/platform';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { topmostDialog } from '../helpers/topmost-dialog';

/** The back key, or gesture, of an Android phone. */
@Injectable({ providedIn: 'root' })
export class BackKey {
  private readonly document = inject(DOCUMENT);
  private readonly loader = inject(LoaderService);
  private readonly platform = inject(Platform);

  constructor() {
    // Priority 101, or Ionic (100) would close the dialog under the loader.
    this.platform.backButton.subscribeWithPriority(101, (passOn) => {
      if (this.isLoaderUppermost()) this.loader.pressBack();
      else passOn();
    });
  }

  /**
   * Calls `goBack` for each press, unless a dialog is open. Ionic closes one that its backdrop can dismiss; in any
   * other the key presses the cancel button, or the one of class `back-key`, if there is one.
   */
  follow(goBack: () => void): void {
    // Priority 1 overrides Ionic's own navigation handler (0), which can't leave the app.
    this.platform.backButton.subscribeWithPriority(1, () => {
      const dialog = topmostDialog(this.document);
      if (!dialog) goBack();
      // Ionic closes such a dialog itself, but not while a toast is shown.
      else if (dialog.backdropDismiss) void dialog.dismiss(undefined, 'backdrop');
      else dialog.querySelector<HTMLElement>('.alert-button-role-cancel, .back-key')?.click();
    });
  }

  /**
   * Calls `close` in place of going back, while the element is displayed and no dialog is open. The returned function
   * ends that.
   */
  closeFirst(element: HTMLElement, close: () => void): () => void {
    const presses = this.platform.backButton.subscribeWithPriority(2, (passOn) => {
      // eslint-disable-next-line baseline-js/use-baseline -- only Android has a back key
      if (element.checkVisibility() && !topmostDialog(this.document)) close();
      else passOn();
    });
    return () => presses.unsubscribe();
  }

  /** Moves the app to the background. */
  leaveApp(): void {
    void App.minimizeApp();
  }

  /** An alert covers the loader, and the PIN page hides it. */
  private isLoaderUppermost(): boolean {
    return !!this.document.elementFromPoint(innerWidth / 2, innerHeight / 2)?.closest('app-loader');
  }
}
