import { ErrorHandler, Injectable, inject } from '@angular/core';
import { injectLazily } from '@zerlinprivate/wallet-shared-components/frame';
import { timer, type Observable, type Subscription } from 'rxjs';
import { LaunchLinks, type DeepLinkLaunchData } from '../../core/native/launch-links';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { isWcDummyLink } from '../dapps/wallet-connect-link';
import { HandleInappLinkService } from './handle-inapp-link.service';
import { loggableLink } from './loggable-link';

/** Opens the links that launch or resume the app. */
@Injectable({ providedIn: 'root' })
export class HandleLaunchLinkService {
  private readonly errorHandler = inject(ErrorHandler);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly inAppLinks = inject(HandleInappLinkService);
  private readonly launchLinks = inject(LaunchLinks);
  private readonly links = injectLazily(() => import('./handle-link.service').then((m) => m.HandleLinkService));
  private listening?: Subscription;

  /** Listens for the links, and starts analytics. A second call changes nothing. */
  init(): void {
    if (this.listening) return;
    let isStart = true;
    this.listening = this.launchLinks.$session.subscribe((launch) => {
      void this.eventLogger.init(launch.userId);
      if (isStart) this.eventLogger.logEvent('appStart');
      isStart = false;
      this.openLaunchLink(launch);
    });
    this.listening.add(this.launchLinks.$ownLink.subscribe((link) => this.openPlainLink(link)));
  }

  /** Opens one link. With `$start` it waits until that emits. */
  open(link: string, $start?: Observable<unknown>): void {
    const opening = this.links().then((links) => links.openCertificate(link, $start));
    opening.catch((error: unknown) => {
      const isRefusal = error instanceof Error && error.message === 'Scan.notReadable'; // the user has been told
      if (!isRefusal) this.errorHandler.handleError(error);
    });
  }

  private openLaunchLink(launch: DeepLinkLaunchData): void {
    const plainLink = launch['+non_branch_link'];
    if (launch['+clicked_branch_link'] && launch.deeplink) {
      this.logLink('deeplink_branchio', launch.deeplink);
      this.open(launch.deeplink);
    } else if (plainLink) {
      this.openPlainLink(plainLink);
    }
  }

  private openPlainLink(link: string): void {
    this.logLink('deeplink_native', link);
    if (!isWcDummyLink(link)) this.open(link, timer(250));
  }

  private logLink(event: string, link: string): void {
    this.eventLogger.logEvent(event, { link: loggableLink(link, this.inAppLinks.leadsToPage(link)) });
  }
}
