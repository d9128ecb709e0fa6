import type { NativePlugins } from './plugins.ts';
import type { PhoneMemory } from './storage.ts';

const failure = (code: string, message: string): Error =>
  Object.assign(new Error(message), { code: `OS-PLUG-FLVW-${code}` });

/** The phone's viewer of files. Android's is another app, so it answers at once. An iPhone's answers when it is closed. */
export class FileViewer {
  /** The address of the file that it shows. */
  shown?: string;

  readonly plugins: NativePlugins;
  #close = (): void => undefined;

  constructor(isIPhone: boolean, { files }: PhoneMemory) {
    const show = (address: string): Promise<void> | undefined => {
      this.shown = address;
      return isIPhone ? new Promise((resolve) => (this.#close = resolve)) : undefined;
    };
    this.plugins = {
      FileViewer: {
        openDocumentFromLocalPath: ({ path }: { path: string }) => {
          if (!files.has(path)) throw failure('0004', 'The file you are trying to open does not exist.');
          if (!/\.\w+$/.test(path)) throw failure('0013', 'The file has no extension.');
          return show(path);
        },
        openDocumentFromUrl: ({ url }: { url: string }) => show(url),
      },
    };
  }

  /** The user of an iPhone closes it. */
  close(): void {
    this.shown = undefined;
    this.#close();
  }
}
