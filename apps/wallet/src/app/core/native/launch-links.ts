import { Injectable, inject } from '@angular/core';
import { App } from '@capacitor/app';
import { Capacitor } from '@capacitor/core';
import { BranchDeepLinks } from 'capacitor-branch-deep-links';
import { EMPTY, Observable, catchError, defer, delayWhen, filter, map, of, startWith, switchMap } from 'rxjs';
import { AppResume } from './app-resume';

/** What the deep-link service reports about a launch or resume. */
export interface DeepLinkLaunchData {
  /** One of the service's own links opened the app; `deeplink` is the link that it carried. */
  '+clicked_branch_link': boolean;
  deeplink?: string;
  /** Any other web link that opened the app. */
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
   * iPhone comes in a second session, soon after the first. While the phone blocks the service, there is none.
   */
  abstract readonly $session: Observable<DeepLinkLaunchData>;
  /** The links of the app's own schemes, each once. Notices and connected apps open the wallet by them. */
  abstract readonly $ownLink: Observable<string>;
}

class PhoneLaunchLinks extends LaunchLinks {
  private readonly $resume = inject(AppResume).$resume;

  // `switchMap`: of several events at once only the last is answered, as the parameters are the latest session's.
  readonly $session = $init.pipe(switchMap(() => $latestParameters));
  // Android reports a link just before the resume, which restarts all that is under way. So wait for the resume.
  readonly $ownLink = $appUrl.pipe(
    filter((link) => !isOfSession(link)),
    delayWhen(() => (document.documentElement.classList.contains('is-paused') ? this.$resume : of(undefined))),
  );
}

const isWebLink = (link: string): boolean => /^https?:/i.test(link);

/** Whether the next session of the deep-link service brings this link, or the one that it stands for. */
const isOfSession = (link: string): boolean => isWebLink(link) || /[?&]link_click_id=/.test(link);

const $appUrl = new Observable<string>((opened) => {
  const listening = App.addListener('appUrlOpen', ({ url }) => opened.next(url));
  return () => void listening.then((listener) => listener.remove());
});

/**
 * The native side starts the sessions, and buffers the `init` events until there is a listener. `initError` is ignored:
 * Android fires it for each link that resumes the app, and then starts the session anyway.
 */
const $init = new Observable<void>((started) => {
  const listening = BranchDeepLinks.addListener('init', () => started.next());
  return () => void listening.then((listener) => listener.remove());
});

/**
 * On an iPhone the `init` event itself leaves out links that are not the service's own. Those of the app's own schemes
 * come by `$ownLink`; Android's sessions would repeat the last one at each return to the app.
 */
const $latestParameters = defer(() => BranchDeepLinks.getLatestReferringParams()).pipe(
  map(({ referringParams }: { referringParams: DeepLinkLaunchData }): DeepLinkLaunchData => {
    const { '+non_branch_link': link, ...session } = referringParams;
    return link && isWebLink(link) ? referringParams : session;
  }),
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
  readonly $ownLink = EMPTY;
}
