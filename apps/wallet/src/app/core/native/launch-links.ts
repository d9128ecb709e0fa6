import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { BranchDeepLinks } from 'capacitor-branch-deep-links';
import { Observable, firstValueFrom } from 'rxjs';

/** How the app came to the front, as the deep-link service tells it. */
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
  /** Waits for the next session of the deep-link service. A link is told once, to the first who asked. */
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
    // On an iPhone the news itself leaves out a link that is not one of the service's own.
    return (await BranchDeepLinks.getLatestReferringParams()).referringParams;
  }
}

/**
 * The phone starts the sessions itself, and keeps the news of one until somebody listens. That one failed is no reason
 * to stop waiting: Android says so of each link that brings the app back, and then starts its session all the same.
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
