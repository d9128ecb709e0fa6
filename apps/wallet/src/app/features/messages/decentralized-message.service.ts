import { Injectable, Injector, inject, runInInjectionContext } from '@angular/core';
import type { Network } from '@zerlin/deployment';
import type { ZerlinTokenId } from '@zerlin/zerlinjs';
import { BehaviorSubject, combineLatest, distinctUntilChanged, filter, fromEvent, merge, switchMap } from 'rxjs';
import { environment } from '../../../environments/environment';
import { UserService } from '../../core/account/user.service';
import { ZerlinService } from '../../core/account/zerlin.service';
import { ListRechecks } from '../certificates/news/list-rechecks';
import { ZerlinEventWatcherService } from '../certificates/news/zerlin-event-watcher.service';
import { Inbox } from './inbox';

/** Follows the wallet and the chain type, each combination of which has an inbox of its own. */
@Injectable({ providedIn: 'root' })
export class DecentralizedMessageService {
  private readonly injector = inject(Injector);
  private readonly rechecks = inject(ListRechecks);
  private readonly user = inject(UserService);
  private readonly watcher = inject(ZerlinEventWatcherService);
  private readonly zerlin = inject(ZerlinService);

  private readonly inbox = new BehaviorSubject<Inbox | undefined>(undefined);

  readonly $reading = this.inbox.pipe(
    filter((inbox) => !!inbox),
    switchMap(({ $reading }) => $reading),
  );

  /** Does nothing in the web edition, whose wallet receives no messages. */
  init(): void {
    if (this.inbox.value || environment.appType === 'web') return;
    const $chainType = this.user.$chainType.get().pipe(distinctUntilChanged());
    combineLatest([$chainType, this.zerlin.$expectedAddress]).subscribe(([chainType]) => {
      this.inbox.value?.close();
      this.inbox.next(runInInjectionContext(this.injector, () => new Inbox(chainType)));
      void this.getNotifications();
    });
    this.watcher.$messagesChanged.subscribe(() => void this.refreshNotifications());
    this.rechecks.$due.subscribe(() => void this.inbox.value?.recheck());
    // The wallet had not opened in time, or there was no network.
    merge(this.zerlin.$walletInitialize, fromEvent(window, 'online')).subscribe(() => {
      if (this.inbox.value?.hasFailed) void this.getNotifications();
    });
  }

  /** Reads the messages again and publishes them. Never rejects: a failure is published. */
  async getNotifications(): Promise<void> {
    await this.inbox.value?.load();
  }

  /** Call it after news from the chain. Publishes the messages only if one has come, gone or been read. */
  async refreshNotifications(): Promise<void> {
    await this.inbox.value?.refresh();
  }

  /** True once the read receipt is on the chain. The message is published as read at once. */
  async markAsRead(tokenId: string, messageId: ZerlinTokenId, network?: Network): Promise<boolean> {
    return (await this.inbox.value?.markAsRead(tokenId, messageId, network)) ?? false;
  }
}
