import { Injectable, inject } from '@angular/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { Clipboard } from '../native/clipboard';

/** Copies a text to the clipboard, and tells the user whether that worked. */
@Injectable({ providedIn: 'root' })
export class CopyTextService {
  private readonly clipboard = inject(Clipboard);
  private readonly toaster = inject(ToasterService);

  async copy(text: string): Promise<void> {
    try {
      await this.clipboard.copy(text);
      this.toaster.show({ message: 'Settings.copyToClipboard', duration: 2000 });
    } catch (error) {
      console.warn('The text was not copied', error);
      this.toaster.toastMessage('Error.GenericMessage');
    }
  }
}
