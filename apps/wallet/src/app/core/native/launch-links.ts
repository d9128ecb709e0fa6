import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { BranchDeepLinks } from 'capacitor-branch-deep-links';
import { EMPTY, Observable, catchError, defer, map, startWith, switchMap } from 'rxjs';
import { AppResume } from './app-resume';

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
  /**
   * The sessions of the deep-link service: one at the start, and one at each resume. A link that starts the app on an
   * iPhone comes in a second session, soon after the first.
   */
  abstract readonly $session: Observable<DeepLinkLaunchData>;
}

class PhoneLaunchLinks extends LaunchLinks {
  // `switchMap`: of several events at once only the last is answered, as the parameters are the latest session's.
  readonly $session = $init.pipe(switchMap(() => $latestParameters));
}

/**
 * The native side starts the sessions, and buffers the `init` events until there is a listener. `initError` is ignored:
 * Android fires it for each link that resumes the app, and then starts the session anyway.
 */
const $init = new Observable<void>((started) => {
  const listening = BranchDeepLinks.addListener('init', () => started.next());
  return () => void listening.then((listener) => listener.remove());
});

/** On an iPhone the `init` event itself leaves out links that are not the service's own. */
const $latestParameters = defer(() => BranchDeepLinks.getLatestReferringParams()).pipe(
  map(({ referringParams }): DeepLinkLaunchData => referringParams),
  catchError((error: unknown) => {
    console.error('The link that opened the app can’t be read', error);
    return EMPTY; // later links still arrive
  }),
);

class BrowserLaunchLinks extends LaunchLinks {
  readonly $session = inject(AppResume).$resume.pipe(
    startWith(undefined),
    map(() => ({ '+clicked_branch_link': false })),
  );
}
