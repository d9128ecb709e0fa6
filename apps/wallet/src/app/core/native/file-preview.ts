import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { FileViewer } from '@capacitor/file-viewer';
import { firstValueFrom } from 'rxjs';
import { AppResume } from './app-resume';

/** Shows a remote file in the phone's own viewer. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.getPlatform() === 'ios' ? new IPhonePreview() : new OtherAppPreview()),
})
export abstract class FilePreview {
  /** Gets the file ready, and resolves with the address that `show` takes. */
  abstract load(url: string): Promise<string>;
  /** Resolves when the user is back in the wallet. */
  abstract show(address: string): Promise<void>;
}

/** An iPhone's viewer could load the file itself, but reports no broken download. So the app loads it first. */
class IPhonePreview extends FilePreview {
  async load(url: string): Promise<string> {
    return (await import('./download-file')).downloadFile(url);
  }

  /** The viewer answers when it is closed. */
  show(path: string): Promise<void> {
    return FileViewer.openDocumentFromLocalPath({ path });
  }
}

/** Another app of the phone, or another tab of the browser, which also loads the file. */
class OtherAppPreview extends FilePreview {
  private readonly app = inject(AppResume);

  load(url: string): Promise<string> {
    return Promise.resolve(url);
  }

  async show(url: string): Promise<void> {
    const isBack = firstValueFrom(this.app.$resume);
    if (Capacitor.isNativePlatform()) await FileViewer.openDocumentFromUrl({ url });
    else window.open(url, '_blank', 'noopener');
    await isBack;
  }
}
