import { Injectable, Injector, inject, type ErrorHandler } from '@angular/core';
import { Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import type { Breadcrumb } from '@sentry/angular';
import { Subject } from 'rxjs';
import { environment } from '../../../environments/environment';
import { maskAccounts, maskSecrets } from '../helpers/mask-secrets';
import { parseUrl } from '../helpers/parse-url';
import { firstScreenShown } from '../platform/first-screen';
import { isMissingPart } from './missing-part';
import { ProfileService } from './profile.service';
import type { SlackService } from './slack.service';

type Sentry = typeof import('./error-reports-client');

/** Logs and reports uncaught errors, and those that a service passes to `handleError`. */
@Injectable({ providedIn: 'root' })
export class SentryErrorHandler implements ErrorHandler {
  // The error handler is created before all other services, so it injects them lazily.
  private readonly injector = inject(Injector);

  private readonly missingPart = new Subject<void>();
  /** Emits when a part of the web page could not be loaded. */
  readonly $missingPart = this.missingPart.asObservable();

  /** The client, for reports with their own tags. Resolves once the profile's tags are set. */
  readonly sentry = new Promise<Sentry>((ready) => {
    void inject(Platform)
      .ready()
      .then(() => this.followProfile(ready));
  });

  /** Gives the service that sends messages to the maker's chat. It is loaded on first use. */
  async slack(): Promise<SlackService> {
    const { SlackService } = await import('./slack.service');
    return this.injector.get(SlackService);
  }

  async handleError(error: unknown): Promise<void> {
    console.error(maskedForConsole(error));
    if (isMissingPart(error)) this.missingPart.next();
    const { status, originalError } = (error ?? {}) as { status?: unknown; originalError?: unknown };
    if (!error || status === 404 || environment.environment !== 'prod') return;
    (await this.sentry).captureException(originalError ?? error);
  }

  private followProfile(ready: (sentry: Sentry) => void): void {
    let loading: Promise<Sentry> | undefined;
    this.injector
      .get(ProfileService)
      .getProfile()
      .subscribe((profile) => {
        loading ??= this.load(profile.buildNb);
        loading
          .then((sentry) => {
            sentry.setTags({ ...profile });
            ready(sentry);
          })
          .catch((error: unknown) => console.warn('No error reports', error));
      });
  }

  private async load(release: string): Promise<Sentry> {
    await firstScreenShown(this.injector.get(Router));
    const sentry = await import('./error-reports-client');
    sentry.init({
      dsn: environment.sentry.dsn,
      release,
      environment: environment.environment,
      // Uncaught errors already arrive through `handleError`.
      defaultIntegrations: sentry.getDefaultIntegrations({}).filter(({ name }) => name !== 'GlobalHandlers'),
      integrations: [sentry.browserTracingIntegration()],
      beforeBreadcrumb: withoutClaimLink,
      // Masks the serialised report, so that no field can leak a secret or the owner's address in a URL.
      transport: (options) =>
        sentry.makeFetchTransport(options, (url, request) =>
          fetch(url, { ...request, body: maskAccounts(maskSecrets(String(request?.body))) }),
        ),
    });
    return sentry;
  }
}

/** A report lists the latest requests. The address of a redirect or a dispatcher link claims a product by itself. */
function withoutClaimLink(breadcrumb: Breadcrumb): Breadcrumb {
  const url = parseUrl(String(breadcrumb.data?.['url']));
  const isClaimLink =
    url && (url.searchParams.has('zerlinAccessToken') || environment.dispatcherHosts.includes(url.hostname));
  return isClaimLink ? { ...breadcrumb, data: { ...breadcrumb.data, url: `${url.origin}/***` } } : breadcrumb;
}

/** The error itself or, if its message holds a secret, only the masked message. */
function maskedForConsole(error: unknown): unknown {
  const message = (error as { message?: unknown } | null | undefined)?.message ?? error;
  if (typeof message !== 'string') return error;
  const masked = maskSecrets(message);
  return masked === message ? error : masked;
}
