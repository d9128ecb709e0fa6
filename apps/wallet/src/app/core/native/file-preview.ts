import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { FileViewer } from '@capacitor/file-viewer';

/** Shows a remote file in the phone's own viewer. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneFilePreview() : new NewTab()),
})
export abstract class FilePreview {
  /** Resolves when the file has been downloaded and handed to the viewer. */
  abstract open(url: string): Promise<void>;
}

class PhoneFilePreview extends FilePreview {
  open(url: string): Promise<void> {
    return FileViewer.openDocumentFromUrl({ url });
  }
}

class NewTab extends FilePreview {
  async open(url: string): Promise<void> {
    window.open(url, '_blank', 'noopener');
  }
}
