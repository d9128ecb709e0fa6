import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslateService } from '@ngx-translate/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import { singleFlight } from '../../core/helpers/single-flight';
import { certificateRoute } from '../../core/platform/certificate-route';
import { isRefusal } from '../../core/platform/failures';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { HandleLinkService, type LinkResult } from './handle-link.service';

const DemoReply = v.looseObject({ deeplink: v.pipe(v.string(), v.nonEmpty()) });

/** Gets a free certificate from the maker, for a user who has no code to scan. */
@Injectable({ providedIn: 'root' })
export class DemoPassportService {
  private readonly eventLogger = inject(EventLoggerService);
  private readonly handleLinkService = inject(HandleLinkService);
  private readonly http = inject(HttpClient);
  private readonly navigation = inject(NavController);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);

  /** Opens the passport of a new demo certificate, or tells why not. Shows the loader; never rejects. */
  readonly getDemoPassport = singleFlight(async (): Promise<void> => {
    this.eventLogger.logEvent('DemoPassportRequest');
    try {
      const link = await this.fetchDemoLink();
      if (link === undefined) return this.tellFailure('Scan.noDemoPassport');
      if (typeof link !== 'object') return; // ended, or the link handler has acted on it
      this.eventLogger.logEvent('DemoPassportSuccess');
      await this.navigation.navigateForward(certificateRoute({ network: environment.network, ...link }));
    } catch {
      this.tellFailure('Generic.checkConnection');
    }
  });

  /** False if the user has given up the wait, undefined if the maker has none left. Rejects if that is not known. */
  private async fetchDemoLink(): Promise<LinkResult | undefined> {
    const request = this.http.get(environment.demoPassportEndpoint);
    const reply = await firstValueFrom(this.handleLinkService.untilNext(request)).catch(answerOfError);
    if (reply === false) return false;
    if (!v.is(DemoReply, reply)) return undefined;
    return firstValueFrom(this.handleLinkService.handleLink(reply.deeplink)).catch((error: Error) => {
      if (error.cause === 'Scan.notChecked') throw error;
      return undefined;
    });
  }

  private tellFailure(message: string): void {
    const text = this.translate.instant('ZerlinAction.Ok') as string;
    const handler = (): void => this.eventLogger.logEvent('DemoPassportFail');
    // With the role "cancel" the handler also runs for the backdrop and the back key.
    this.toaster.alert({ message, buttons: [{ text, role: 'cancel', handler }] });
  }
}

/** A refusal is an answer without a link. Anything else, such as the login page of a public network, is none. */
function answerOfError(error: unknown): undefined {
  if (!isRefusal(error)) throw error;
}
