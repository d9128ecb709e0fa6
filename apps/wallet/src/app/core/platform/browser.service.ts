import { Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { TranslateService } from '@ngx-translate/core';
import { isScriptAddress } from '@zerlinprivate/wallet-shared-components/frame';
import { InAppBrowser } from '../native/in-app-browser';
import { OtherApps, type AppNames } from '../native/other-apps';

interface SocialNetwork extends AppNames {
  /** The app's link to an account, without the account's name. */
  appLink: string;
  site: string;
}

/* eslint-disable no-restricted-syntax -- public sites, opened from here */
const twitter: SocialNetwork = {
  iosScheme: 'twitter://',
  androidPackage: 'com.twitter.android',
  appLink: 'twitter://user?screen_name=',
  site: 'https://twitter.com/',
};
const facebook: SocialNetwork = {
  iosScheme: 'facebook://',
  androidPackage: 'com.facebook.katana',
  appLink: 'fb://page/',
  site: 'https://facebook.com/',
};
const instagram: SocialNetwork = {
  iosScheme: 'instagram://',
  androidPackage: 'com.instagram.android',
  appLink: 'instagram://user?username=',
  site: 'https://instagram.com/',
};
const youtube = { page: 'https://www.youtube.com', channel: 'https://youtube.com/channel/' };
/* eslint-enable no-restricted-syntax */

/** Opens web pages, social accounts and mail outside the app. */
@Injectable({ providedIn: 'root' })
export class BrowserService {
  private readonly inAppBrowser = inject(InAppBrowser);
  private readonly otherApps = inject(OtherApps);
  private readonly translate = inject(TranslateService);
  private readonly installed = new Set<SocialNetwork>();

  constructor() {
    void inject(Platform)
      .ready()
      .then(() => {
        for (const network of [twitter, facebook, instagram]) void this.lookFor(network);
      });
  }

  openBrowser(url: string): Promise<void> {
    return this.openBrowserSystem(url);
  }

  /** Shows a page over the app. */
  openInApp(url: string): Promise<void> {
    return this.inAppBrowser.open(url, this.translate.instant('Generic.browserClose') as string);
  }

  /** Brands write these addresses, so one with a script scheme opens nothing. */
  async openBrowserSystem(url: string): Promise<void> {
    if (isScriptAddress(url)) {
      console.warn('A script address was not opened');
      return;
    }
    try {
      await this.otherApps.open(url);
    } catch {
      throw new Error('The phone did not open an address'); // its own error quotes the address, with any token in it
    }
  }

  openTwitter(name: string): Promise<void> {
    return this.openAccount(twitter, name);
  }

  openFacebook(name: string): Promise<void> {
    return this.openAccount(facebook, name);
  }

  openInstagram(name: string): Promise<void> {
    return this.openAccount(instagram, name);
  }

  /** Takes a full address with "www.", or a channel's id. */
  openYoutube(value: string): Promise<void> {
    return this.openBrowserSystem(value.startsWith(youtube.page) ? value : youtube.channel + value);
  }

  openMail(address: string): Promise<void> {
    return this.openBrowserSystem(`mailto:${address}`);
  }

  private openAccount(network: SocialNetwork, name: string): Promise<void> {
    if (this.installed.has(network)) return this.openBrowserSystem(network.appLink + name);
    return this.openInApp(network.site + name);
  }

  private async lookFor(network: SocialNetwork): Promise<void> {
    if (await this.otherApps.isInstalled(network).catch(() => false)) this.installed.add(network);
  }
}
