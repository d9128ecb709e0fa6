import { Injectable } from '@angular/core';

/** The base URL of this package's pictures. */
@Injectable({ providedIn: 'root' })
export class ImageSourceService {
  /** Defaults to the host app's own origin. */
  imageSource = '';

  initAssetsUrl(assetsSource: string): void {
    this.imageSource = assetsSource;
  }
}

/** Every external picture is loaded through this, so that a host app can route them through a proxy. */
@Injectable({ providedIn: 'root' })
export class InterceptorAbstractService {
  async proxify(url: string): Promise<string> {
    return url;
  }
}
