import { Injectable, inject } from '@angular/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { LoaderService, isScriptAddress } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom, timer } from 'rxjs';
import { FilePreview } from '../native/file-preview';
import { brandAddress } from '../platform/brand-address';

/** In milliseconds. A file can be large, and an iPhone downloads it before it shows anything. */
const downloadTimeout = 180_000;
/** Milliseconds that the phone's viewer takes to appear over the app. */
const viewerDelay = 5000;

/** Opens a brand's file, such as a model for augmented reality, in the phone's own viewer. */
@Injectable({ providedIn: 'root' })
export class OpenFileService {
  private readonly filePreview = inject(FilePreview);
  private readonly loader = inject(LoaderService);

  /** The loader is shown until the viewer covers the app, or the user is back from it. */
  async open(written: string): Promise<void> {
    const url = brandAddress(written);
    if (!url || isScriptAddress(url)) throw new Error('A script address, or one without a scheme, is not opened');
    await this.loader.during(async () => {
      const file = await withTimeout(downloadTimeout, this.filePreview.load(url));
      await Promise.race([this.filePreview.show(file), firstValueFrom(timer(viewerDelay))]);
    });
  }
}
