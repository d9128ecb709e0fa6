import { Injectable } from '@angular/core';

/** Where the pictures of this package lie. */
@Injectable({ providedIn: 'root' })
export class ImageSourceService {
  /** Without it they lie under the host's own address. */
  imageSource = '';

  initAssetsUrl(assetsSource: string): void {
    this.imageSource = assetsSource;
  }
}

/** Through this every picture from outside is loaded. A host may lead them over another address. */
@Injectable({ providedIn: 'root' })
export class InterceptorAbstractService {
  async proxify(url: string): Promise<string> {
    return url;
  }
}
