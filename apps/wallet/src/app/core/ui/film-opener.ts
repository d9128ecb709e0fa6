import { inject, type Provider } from '@angular/core';
import { FilmOpener, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { singleFlight } from '../helpers/single-flight';
import { BrowserService } from '../platform/browser.service';
import { WhatPlatformService } from '../platform/what-platform.service';
import { tellIfNotOpened } from './tell-if-not-opened';

/** On an iPhone the app's address is no web address, so YouTube learns of no website and refuses to play in its page. */
export const provideFilmOpener = (): Provider => ({
  provide: FilmOpener,
  useFactory: () => {
    const [platform, browser, toaster] = [inject(WhatPlatformService), inject(BrowserService), inject(ToasterService)];
    if (!platform.isIOS() || platform.shouldBeMock()) return null;
    return { open: singleFlight((url: string) => tellIfNotOpened(toaster, browser.openInApp(url))) };
  },
});
