import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Directory, Filesystem } from '@capacitor/filesystem';
import { Share } from '@capacitor/share';

export interface SharedLink {
  subject: string;
  message: string;
  url: string;
}

export interface SharedFile {
  subject: string;
  /** The file's name, with its ending. */
  name: string;
  content: Blob;
}

/** The phone's share sheet. A browser has none: it ignores a link, and downloads a file. */
@Injectable({ providedIn: 'root' })
export class ShareSheet {
  open({ subject, message, url }: SharedLink): void {
    if (!Capacitor.isNativePlatform()) return;
    // Rejects when the user closes the sheet.
    Share.share({ title: subject, text: message, url }).catch(() => undefined);
  }

  /** Resolves when the sheet opens. The file stays in the phone's cache until the next one of this name. */
  async openFile({ subject, name, content }: SharedFile): Promise<void> {
    if (!Capacitor.isNativePlatform()) return download(name, content);
    // The sheet takes no data, only files.
    const file = { path: name, directory: Directory.Cache, data: await toBase64(content) };
    const { uri } = await Filesystem.writeFile(file);
    Share.share({ title: subject, files: [uri] }).catch(() => undefined);
  }
}

async function toBase64(content: Blob): Promise<string> {
  const reader = new FileReader();
  await new Promise((done, failed) => {
    reader.onload = done;
    reader.onerror = () => failed(reader.error);
    reader.readAsDataURL(content);
  });
  return (reader.result as string).split(',')[1]!;
}

function download(name: string, content: Blob): void {
  const href = URL.createObjectURL(content);
  Object.assign(document.createElement('a'), { download: name, href }).click();
  URL.revokeObjectURL(href);
}
