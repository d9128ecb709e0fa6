import { DestroyRef, Injectable, computed, inject, resource } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import type { Network } from '@zerlin/deployment';
import type { CertificateSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import {
  authenticityOf,
  brandImageLogo,
  provesOwnership,
  type ExternalContent,
} from '@zerlinprivate/wallet-shared-components/display';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { map, takeWhile } from 'rxjs';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { UnreachableError, messageOfFailure } from '../../../core/platform/failures';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { isActionLink } from '../../brand-links/action-link';
import { ExternalContentService } from '../../brand-links/external-content.service';
import { readTimeout } from '../../certificates/reading/read-timeout';
import { tokenIdOf } from '../../certificates/reading/token-id-of';
import type { EnrichedNotification } from '../enriched-notification';
import { threadOf } from '../messages-reading';
import { NotificationService } from '../notification.service';

/** The messages about the certificate that the route names. Each page provides its own instance. */
@Injectable()
export class ThreadService {
  private readonly destroyRef = inject(DestroyRef);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly links = inject(ExternalContentService);
  private readonly loader = inject(LoaderService);
  private readonly notifications = inject(NotificationService);
  private readonly route = inject(ActivatedRoute).snapshot.paramMap;
  private readonly toaster = inject(ToasterService);
  private readonly zerlin = inject(ZerlinService);

  readonly certificateId = this.route.get('certificateId')!;
  readonly network = this.route.get('network') as Network;

  private readonly $reading = this.notifications.$reading.pipe(
    map((reading) => threadOf(reading, this.certificateId, this.network)),
  );
  private readonly reading = toSignal(this.$reading);
  readonly status = computed(() => this.reading()?.status ?? 'reading');
  /** Oldest first. */
  readonly messages = computed(() =>
    [...(this.reading()?.value ?? [])].sort((a, b) => Date.parse(a.time) - Date.parse(b.time)),
  );

  readonly certificate = resource({ loader: () => this.readCertificate() });

  /** The logo of the certificate's brand, if that is genuine. A message that is not authentic must not stand below it. */
  readonly headerImage = computed(() => {
    const messages = this.messages();
    if (messages.length) return messages.every(({ isAuthentic }) => isAuthentic) ? messages[0]!.bigBrandImage : '';
    if (this.status() !== 'current' || !this.certificate.hasValue()) return '';
    const certificate = this.certificate.value();
    return authenticityOf(certificate) === 'genuine'
      ? brandImageLogo(certificate.issuer?.identity, ['brandLogoHeader'])
      : '';
  });

  constructor() {
    const { certificateId, network } = this;
    this.notifications
      .$notificationFilterByCertificateId(certificateId, network)
      .pipe(takeUntilDestroyed())
      .subscribe((messages) => {
        const messageIds = messages.map(({ id }) => id);
        this.eventLogger.logEvent('chat_displayedMessages', { certificateId, messageIds });
      });
  }

  /** Marks the messages that there are now, and those that are still loading. One that arrives later stays unread. */
  markAllAsRead(): void {
    const marked = new Set<ZerlinTokenId>();
    this.$reading
      .pipe(
        // A failed read has a list too, and may stay failed while messages arrive.
        takeWhile(({ status, value }) => status === 'reading' || !value, true),
        takeUntilDestroyed(this.destroyRef),
      )
      .subscribe(({ value = [] }) => {
        const unread = value.filter(({ id, isRead }) => !isRead && !marked.has(id));
        // Each mark publishes the list again, before the next one is set.
        for (const { id } of unread) marked.add(id);
        for (const { id } of unread) this.notifications.markAsRead(this.certificateId, id, this.network);
      });
  }

  /** Marks what the user has seen. What is still loading, or arrives later, stays unread. */
  markShownAsRead(): void {
    const unread = this.messages().filter(({ isRead }) => !isRead);
    for (const { id } of unread) this.notifications.markAsRead(this.certificateId, id, this.network);
  }

  readonly openLink = singleFlight(async (message: EnrichedNotification, link: ExternalContent): Promise<void> => {
    this.eventLogger.logEvent('chat_ctaClicked', {
      certificateId: this.certificateId,
      messageId: message.id,
      brandPublicKey: message.issuer.identity.address,
    });
    try {
      const isOwner = isForOwner(link) ? await this.loader.during(() => this.askForOwner()) : null;
      await this.links.onLinkClick(link, {
        isOwner,
        isPending: false,
        certificateId: tokenIdOf(this.certificateId),
        network: this.network,
        claimable: false,
        authenticity: message.isAuthentic ? 'genuine' : 'notGenuine',
      });
    } catch (error) {
      console.warn('The link was not opened', error);
      this.toaster.toastMessage(messageOfFailure(error));
    }
  });

  private async readCertificate(): Promise<CertificateSummary> {
    const { methods } = await this.zerlin.waitForWallet(this.network);
    const reading = methods.getCertificate(this.certificateId, undefined, { content: true, issuer: true });
    return withTimeout(readTimeout, reading);
  }

  /** The certificate may have been passed on since the messages were read. */
  private async askForOwner(): Promise<boolean> {
    const { methods } = await this.zerlin.waitForWallet(this.network);
    const { hasOwner, isOwner } = await withTimeout(readTimeout, methods.ownerOf(tokenIdOf(this.certificateId)));
    if (!hasOwner) throw new UnreachableError(); // the SDK answers so when its request fails
    return isOwner;
  }
}

const isForOwner = ({ type, url }: ExternalContent): boolean => provesOwnership(type) || isActionLink(url);
