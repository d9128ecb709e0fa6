import { Injectable, Injector, inject, type ErrorHandler } from '@angular/core';
import { Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { environment } from '../../../environments/environment';
import { maskSecrets } from '../helpers/mask-secrets';
import { firstScreenShown } from '../platform/first-screen';
import { ProfileService } from './profile.service';

type Sentry = typeof import('./error-reports-client');

/** Reports what nobody caught, and what a service caught and wants known. */
@Injectable({ providedIn: 'root' })
export class SentryErrorHandler implements ErrorHandler {
  // This is there before everything else, so it asks for the others only when they are needed.
  private readonly injector = inject(Injector);

  /** The client, for reports with tags of their own. Resolves when it knows the installation. */
  readonly sentry = new Promise<Sentry>((ready) => {
    void inject(Platform)
      .ready()
      .then(() => this.followProfile(ready));
  });

  async handleError(error: unknown): Promise<void> {
    console.error(fitToPrint(error));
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
        void loading.then((sentry) => {
          sentry.setTags({ ...profile });
          ready(sentry);
        });
      });
  }

  private async load(release: string): Promise<Sentry> {
    await firstScreenShown(this.injector.get(Router));
    const sentry = await import('./error-reports-client');
    sentry.init({
      dsn: environment.sentry.dsn,
      release,
      environment: environment.environment,
      // What is uncaught comes through `handleError`, and only through it.
      defaultIntegrations: sentry.getDefaultIntegrations({}).filter(({ name }) => name !== 'GlobalHandlers'),
      integrations: [sentry.browserTracingIntegration()],
      // The last door: whatever part of a report holds an address, no secret in it gets out.
      transport: (options) =>
        sentry.makeFetchTransport(options, (url, request) =>
          fetch(url, { ...request, body: maskSecrets(String(request?.body)) }),
        ),
    });
    return sentry;
  }
}

/** The error itself, unless it quotes a link with a secret: then only what it says, masked. */
function fitToPrint(error: unknown): unknown {
  const message = (error as { message?: unknown } | null | undefined)?.message ?? error;
  if (typeof message !== 'string') return error;
  const masked = maskSecrets(message);
  return masked === message ? error : masked;
}
