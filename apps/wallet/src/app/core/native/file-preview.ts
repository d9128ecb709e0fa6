import { Injectable, inject } from '@angular/core';
import { Capacitor, CapacitorHttp } from '@capacitor/core';
import { FileViewer } from '@capacitor/file-viewer';
import { Directory, Filesystem } from '@capacitor/filesystem';
import { UnreachableError } from '@zerlin/zerlinjs/unreachable';
import { firstValueFrom } from 'rxjs';
import { AppResume } from './app-resume';
import { fileNameOf } from './file-name';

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

/** In the phone's cache. It holds only the file that was loaded last. */
const folder = { path: 'shown-file', directory: Directory.Cache };

/** Milliseconds without a byte, after which the phone gives a download up. */
const connectTimeout = 30_000;

/** What the plugin says when a server refuses or the phone is full. In all other cases the connection has failed. */
const refusal = /^(Error downloading file|Unable to)/;

/** Its viewer could load the file by itself, but never tells of a download that breaks off. */
class IPhonePreview extends FilePreview {
  async load(written: string): Promise<string> {
    const url = new URL(written);
    url.hash = ''; // the plugins would take it for a part of the path
    const request = { url: url.href, connectTimeout };
    await Filesystem.rmdir({ ...folder, recursive: true }).catch(() => undefined); // rejects if there is none
    try {
      const name = await fileNameOf(url, () => CapacitorHttp.request({ ...request, method: 'HEAD' }));
      const { path } = await Filesystem.downloadFile({ ...request, ...folder, path: `${folder.path}/${name}` });
      return path!;
    } catch (error) {
      const { message } = error as Error;
      throw refusal.test(message) ? error : new UnreachableError(message);
    }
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
