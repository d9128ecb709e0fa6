import { Injectable, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavController } from '@ionic/angular/nav-controller';
import type { EnrichedNotification } from '../enriched-notification';
import { NotificationService } from '../notification.service';

/** The messages as both looks of their list need them. The page provides it. */
@Injectable()
export class NotificationListService {
  private readonly messages = inject(NotificationService);
  private readonly navigation = inject(NavController);

  private readonly reading = toSignal(this.messages.$reading);
  readonly status = computed(() => this.reading()?.status ?? 'reading');
  /** The newest first. */
  readonly notifications = computed(() =>
    [...(this.reading()?.value ?? [])].sort((a, b) => Date.parse(b.time) - Date.parse(a.time)),
  );

  retry(): void {
    this.messages.retry();
  }

  /** Opens the thread of the message's certificate. */
  open({ network, tokenId, isRead, id }: Pick<EnrichedNotification, 'network' | 'tokenId' | 'isRead' | 'id'>): void {
    void this.navigation.navigateForward(['/notification', network, tokenId], {
      queryParams: { isRead, messageId: id },
    });
  }
}
