import { Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { concatMap, firstValueFrom, fromEvent, of, race, timer, type Observable } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { singleFlight } from '../../../core/helpers/single-flight';
import { messageOfFailure } from '../../../core/platform/failures';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { BranchService, type DeepLink } from '../../incoming-links/branch.service';
import { AppRedirectService } from '../../incoming-links/web-edition/app-redirect.service';
import { PassportService } from '../passport.service';

/** The button that asks for the app. Its name is part of the analytics events. */
export type DownloadInitiator = 'appStoreButton' | 'googlePlayButton' | 'ctaButton';

/** Milliseconds after which the loader goes, though the browser is still on the page: the link has opened the app. */
const leavingTimeout = 4000;

/** Leads a visitor of the web edition to the certificate in the app, or to the app's page in a store. */
@Injectable()
export class AppDownloadService {
  private readonly appRedirect = inject(AppRedirectService);
  private readonly branch = inject(BranchService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly loader = inject(LoaderService);
  private readonly platform = inject(Platform);
  private readonly target = inject(PassportService).target;
  private readonly toaster = inject(ToasterService);

  /** The address on arrival: a later one would be another link for the service, and be fetched again. */
  private readonly pageUrl = this.appRedirect.passportLink;

  /** The link to this passport in the app. Fetched on arrival, it is there when the visitor taps. */
  fetchDeepLink(): Observable<DeepLink> {
    return this.branch.fetchDeepLinkForPassport(this.pageUrl, this.target!.network);
  }

  readonly onDownloadAppClick = singleFlight((initiator: DownloadInitiator): Promise<void> => {
    const log = (step: 'Click' | 'End'): void =>
      this.eventLogger.logEvent(`deeplinkFront_${initiator}_${step}`, {
        certificateId: this.target?.certificateId,
        method: this.target?.method,
      });
    log('Click');
    const link = this.linkOf(initiator).pipe(
      concatMap(async (link) => {
        log('End');
        const sent = this.eventLogger.sendBeforeLeaving();
        if (!this.platform.is('ios')) await sent; // an iPhone opens the app only within the tap
        return link;
      }),
    );
    return this.loader.during(async () => {
      try {
        await this.appRedirect.follow(link, { replace: initiator === 'ctaButton' });
        await firstValueFrom(race(fromEvent(window, 'pagehide'), timer(leavingTimeout)));
      } catch (error) {
        console.warn('No link to the app', error);
        this.toaster.toastMessage(messageOfFailure(error));
      }
    });
  });

  private linkOf(initiator: DownloadInitiator): Observable<DeepLink> {
    const { appleStore, playStore } = environment.appURL;
    if (initiator === 'ctaButton') return this.fetchDeepLink();
    return of({ url: initiator === 'appStoreButton' ? appleStore : playStore });
  }
}
