import { CapacitorHttp } from '@capacitor/core';
import { Directory, Filesystem } from '@capacitor/filesystem';
import { UnreachableError } from '@zerlin/zerlinjs/unreachable';
import { fileNameOf } from './file-name';

/** In the phone's cache. It holds only the file that was loaded last. */
const folder = { path: 'shown-file', directory: Directory.Cache };

/** Milliseconds without a byte, after which the phone gives a download up. */
const connectTimeout = 30_000;

/** What the plugin says when a server refuses or the phone is full. In all other cases the connection has failed. */
const refusal = /^(Error downloading file|Unable to)/;

/** Lets the phone load a file, for which its server needn't allow the page to (CORS). Resolves with the file's path. */
export async function downloadFile(written: string): Promise<string> {
  const url = new URL(written);
  url.protocol = 'https:'; // an iPhone loads nothing over "http:"
  url.hash = ''; // the plugins would take it for a part of the path
  const request = { url: url.href, connectTimeout };
  await Filesystem.rmdir({ ...folder, recursive: true }).catch(() => undefined); // rejects if there is none
  try {
    const name = await fileNameOf(url, async () => {
      const head = await CapacitorHttp.request({ ...request, method: 'HEAD' });
      if (head.status < 400) return head;
      // A signed address, or a gateway, may allow only GET.
      return CapacitorHttp.request({ ...request, method: 'GET', headers: { range: 'bytes=0-0' } });
    });
    const { path } = await Filesystem.downloadFile({ ...request, ...folder, path: `${folder.path}/${name}` });
    return path!;
  } catch (error) {
    const { message } = error as Error;
    throw refusal.test(message) ? error : new UnreachableError(message);
  }
}
