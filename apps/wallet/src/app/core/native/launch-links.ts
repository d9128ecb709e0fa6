import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { BranchDeepLinks } from 'capacitor-branch-deep-links';
import { Observable, firstValueFrom } from 'rxjs';

/** What the deep-link service reports about a launch or resume. */
export interface DeepLinkLaunchData {
  /** One of the service's own links opened the app; `deeplink` is the link that it carried. */
  '+clicked_branch_link': boolean;
  deeplink?: string;
  /** Any other link that opened the app. */
  '+non_branch_link'?: string;
  userId?: string;
}

/** The links that open the app. */
@Injectable({
  providedIn: 'root',
  useFactory: () => (Capacitor.isNativePlatform() ? new PhoneLaunchLinks() : new BrowserLaunchLinks()),
})
export abstract class LaunchLinks {
  /** Waits for the next session of the deep-link service. Of concurrent callers only the first gets its link. */
  abstract startSession(): Promise<DeepLinkLaunchData>;
}

class PhoneLaunchLinks extends LaunchLinks {
  private next?: Promise<DeepLinkLaunchData>;

  async startSession(): Promise<DeepLinkLaunchData> {
    if (this.next) {
      const { userId } = await this.next;
      return { '+clicked_branch_link': false, userId };
    }
    this.next = this.nextSession().finally(() => (this.next = undefined));
    return this.next;
  }

  private async nextSession(): Promise<DeepLinkLaunchData> {
    await firstValueFrom($session);
    // On an iPhone the `init` event leaves out links that are not the service's own, so ask for the parameters.
    return (await BranchDeepLinks.getLatestReferringParams()).referringParams;
  }
}

/**
 * The native side starts the sessions, and buffers the `init` event until there is a listener. `initError` is ignored:
 * Android fires it for each link that resumes the app, and then starts the session anyway.
 */
const $session = new Observable<void>((started) => {
  const listening = BranchDeepLinks.addListener('init', () => started.next());
  return () => void listening.then((listener) => listener.remove());
});

class BrowserLaunchLinks extends LaunchLinks {
  async startSession(): Promise<DeepLinkLaunchData> {
    return { '+clicked_branch_link': false };
  }
}
