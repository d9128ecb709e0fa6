import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Platform } from '@ionic/angular/platform';
import { bytesToHex, randomBytes } from '@noble/hashes/utils.js';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { ReplaySubject, concatMap, firstValueFrom, type Subscription } from 'rxjs';
import { environment } from '../../../environments/environment';
import { maskSecrets } from '../helpers/mask-secrets';
import { Advertising, IOSTrackingPermission } from '../native/advertising';
import { firstScreenShown } from '../platform/first-screen';
import { ProfileService, type AnalyticsProfile } from './profile.service';

type EventParams = Readonly<Record<string, unknown>>;
type Amplitude = typeof import('./analytics-client');

/** Sends events to the analytics service. Events are queued until the user's properties have been sent. */
@Injectable({ providedIn: 'root' })
export class EventLoggerService {
  private readonly advertising = inject(Advertising);
  private readonly platform = inject(Platform);
  private readonly profile = inject(ProfileService);
  private readonly router = inject(Router);

  private trackingPermission: IOSTrackingPermission = IOSTrackingPermission.TRACKING_PERMISSION_NOT_DETERMINED;
  private userId?: string;
  private loading?: Promise<Amplitude>;
  private profileSubscription?: Subscription;
  /** Set once the user's properties have been sent. */
  private ready?: Amplitude;
  private readonly queue: { name: string; params: EventParams | '' }[] = [];
  private appVersion?: string;
  private readonly $queueSent = new ReplaySubject<Amplitude>(1);
  private readonly $leaving = new ReplaySubject<void>(1);

  /** Called at the start and after each resume. */
  async init(userId?: string): Promise<void> {
    const loading = (this.loading ??= this.load());
    const amplitude = await loading.catch((error: unknown) => void console.warn('No analytics', error));
    if (!amplitude) return;
    const known = amplitude.getUserId();
    this.userId = userId ?? known ?? this.userId ?? randomUserId();
    if (!known) amplitude.setUserId(this.userId);

    this.profileSubscription?.unsubscribe();
    this.profileSubscription = this.profile
      .getProfile()
      .pipe(
        concatMap((profile) =>
          this.identifyAndSendQueue(amplitude, profile).catch((error: unknown) => {
            // Retried when the profile next changes.
            console.error('Analytics has not learned of the installation', error);
          }),
        ),
      )
      .subscribe();
  }

  readonly logEvent = (name: string, params: EventParams | '' = ''): void => {
    if (!environment.production) {
      console.info(name, params);
    } else if (!this.ready) {
      this.queue.push({ name, params });
    } else {
      this.ready.track(name, this.withQuery(params), { app_version: this.appVersion });
    }
  };

  readonly logScreen = (name: string, params: EventParams = {}): void => this.logEvent(`SCREEN_${name}`, params);

  /**
   * Flushes the events before the browser leaves the page. Waits two seconds at most, and never rejects. A caller that
   * can't wait may leave at once: the browser also finishes requests of a page that is gone.
   */
  async sendBeforeLeaving(): Promise<void> {
    this.$leaving.next();
    // Fires when the browser leaves the page, and when the app that was opened covers it.
    document.addEventListener('visibilitychange', () => this.sendQueueWithoutClient(), { once: true });
    const sent = firstValueFrom(this.$queueSent).then((amplitude) => amplitude.flush().promise);
    await withTimeout(2000, sent).catch(() => undefined);
  }

  getUserId(): string | undefined {
    return this.userId;
  }

  async updateUserProperties(profile = firstValueFrom(this.profile.getProfile())): Promise<void> {
    const { identify, Identify } = await (this.loading ??= this.load());
    const idfa = await this.advertising.id();
    const trackingRefused =
      this.platform.is('ios') && this.trackingPermission !== IOSTrackingPermission.TRACKING_PERMISSION_AUTHORIZED;
    const properties = { ...(await profile), idfa, trackingRefused };
    const changes = new Identify();
    for (const [name, value] of Object.entries(properties)) changes.set(name, value);
    identify(changes, { app_version: this.appVersion });
  }

  idfaRequestPermissionSuccess(permission: IOSTrackingPermission): void {
    if (!this.platform.is('ios')) return;
    this.trackingPermission = permission;
    void this.updateUserProperties();
  }

  idfaRequestPermissionFailure(payload: unknown): void {
    if (!this.platform.is('ios')) return;
    this.trackingPermission = IOSTrackingPermission.TRACKING_PERMISSION_NOT_DETERMINED;
    console.error('IDFA request permission failed, details:', payload);
  }

  private async identifyAndSendQueue(amplitude: Amplitude, profile: AnalyticsProfile): Promise<void> {
    this.appVersion = String(profile.versionCode);
    await this.updateUserProperties(Promise.resolve(profile));
    this.ready = amplitude;
    for (const { name, params } of this.queue.splice(0)) this.logEvent(name, params);
    this.$queueSent.next(amplitude);
  }

  /** For a page that disappears before the client is ready. */
  private sendQueueWithoutClient(): void {
    if (!this.queue.length) return;
    const user_id = (this.userId ??= randomUserId());
    const events = this.queue
      .splice(0)
      .map(({ name, params }) => ({ user_id, event_type: name, event_properties: this.withQuery(params) }));
    const { key, url } = environment.analytics;
    navigator.sendBeacon(url, JSON.stringify({ api_key: key, events }));
  }

  /** The event's properties over the page's query, without secrets. */
  private withQuery(params: EventParams | ''): EventParams {
    const { jwt, ...query } = this.router.parseUrl(this.router.url).queryParams;
    return masked({ ...query, ...(params || {}) });
  }

  private async load(): Promise<Amplitude> {
    await Promise.race([firstScreenShown(this.router), firstValueFrom(this.$leaving)]);
    const amplitude = await import('./analytics-client');
    await amplitude.init();
    return amplitude;
  }
}

/** Masks the secrets in an event's properties. Some of those in the page's query are only known by their names. */
const masked = (params: EventParams): EventParams =>
  Object.fromEntries(
    Object.entries(params).map(([name, value]) => [
      name,
      typeof value === 'string' ? maskSecrets(`${name}=${value}`).slice(name.length + 1) : value,
    ]),
  );

/** A UUID v4. `crypto.randomUUID` is not available on a page served over plain HTTP. */
function randomUserId(): string {
  const bytes = randomBytes(16);
  bytes[6] = (bytes[6]! & 0x0f) | 0x40;
  bytes[8] = (bytes[8]! & 0x3f) | 0x80;
  return bytesToHex(bytes).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}
