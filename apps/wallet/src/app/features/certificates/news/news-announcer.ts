import { Injectable, inject } from '@angular/core';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { mapWithLimit, withTimeout } from '@zerlin/zerlinjs/promise';
import { Interruptions, ToasterService, toastDuration } from '@zerlinprivate/wallet-shared-components/frame';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { VibrationService } from '../../../core/native/vibration';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { ApprovalReader } from '../brands/approval-reader';
import { burnAddress } from '../sending/burn-address';
import { ConfirmedTransfersService } from '../owned/confirmed-transfers.service';
import type { ContractEventLog } from '../indexing/indexing-records';
import { readParties, type KnownParties } from '../reading/read-parties';
import { genuineProductName } from '../reading/product-name';

/** A certificate has come or gone, or a message has come. */
export type News = 'TransferTo' | 'TransferFrom' | 'MessageReceive';

/** Milliseconds for which a toast waits for the chain, and then for the product's name. Mostly both are known. */
const answerTimeout = 2000;

/**
 * Anybody can reserve thousands of ids for the wallet, and the chain is asked about thirty in one request. With more
 * requests at once, most would wait for the others until they run out of time.
 */
const eventsAtOnce = 60;

/** The most toasts about one issuer at once: a brand can send hundreds of certificates. */
const maxToasts = 5;

interface Issuer {
  address: string;
  /** Undefined while the chain has not said. */
  isApproved?: boolean;
}

/** Tells the user by toasts and vibration what the event watcher has found. */
@Injectable({ providedIn: 'root' })
export class NewsAnnouncer {
  private readonly approvals = inject(ApprovalReader);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly interruptions = inject(Interruptions);
  private readonly toaster = inject(ToasterService);
  private readonly transfers = inject(ConfirmedTransfersService);
  private readonly vibration = inject(VibrationService);
  private readonly zerlin = inject(ZerlinService);

  private readonly transferLimit = new HourlyLimit();
  private readonly messageLimit = new HourlyLimit();
  private readonly unknownLimit = new HourlyLimit();

  /** Each event is told as soon as its issuer is known, so that a slow network holds up no other. */
  announce(news: News, events: readonly ContractEventLog[]): void {
    const toastsBySender = new Map<string | undefined, number>();
    let messages = 0;
    void mapWithLimit(events, eventsAtOnce, async (event) => {
      this.eventLogger.logEvent(`watcher_${news}`);
      // An owner who has just deleted a certificate would take the toast for news of a theft.
      if (isDeletion(event)) return;
      // The user waits for what they have just claimed, whoever issued it.
      const isOwnClaim = news === 'TransferTo' && this.transfers.takeClaim(event);
      const parties = this.partiesOf(event);
      const issuer = isOwnClaim ? undefined : await this.issuerOf(news, event, parties);
      if (news !== 'TransferFrom' && (await parties)?.isReservedForWallet) return;
      if (!isOwnClaim && !this.isWithinLimit(news, event, issuer)) return;

      const sender = isOwnClaim ? 'this wallet' : issuer?.address;
      const count = (toastsBySender.get(sender) ?? 0) + 1;
      toastsBySender.set(sender, count);
      if (count > maxToasts) return;
      if (news === 'MessageReceive') {
        setTimeout(() => void this.toast('Notification.newMessageToaster'), toastDuration * ++messages);
        return;
      }
      void this.vibration.vibrateRepeat();
      // The toast can appear over another product, which must not look claimed.
      const hasName = isOwnClaim || (issuer?.isApproved ?? news === 'TransferFrom');
      await this.toast(`BlockChainEventToaster.${news}`, hasName ? await this.nameOf(event) : undefined);
    });
  }

  /**
   * Anybody can send a certificate, take it back and send it again, or write any number of messages about it. What comes
   * while the chain is silent has a count of its own, so that it uses up nobody else's.
   */
  private isWithinLimit(news: News, { network, returnValues }: ContractEventLog, issuer?: Issuer): boolean {
    const key = `${news}/${network}/${returnValues._tokenId}`;
    if (!issuer) return news !== 'TransferTo' || this.unknownLimit.take(key);
    return (
      issuer.isApproved !== false || (news === 'MessageReceive' ? this.messageLimit : this.transferLimit).take(key)
    );
  }

  /** Undefined if the chain does not answer in time. */
  private partiesOf({ network, returnValues }: ContractEventLog): Promise<KnownParties | undefined> {
    const read = async () => readParties(await this.zerlin.waitForWallet(network), returnValues._tokenId!);
    return withTimeout(answerTimeout, read()).catch(() => undefined);
  }

  /** Undefined if the chain does not answer in time, or does not know yet what has come. */
  private issuerOf(
    news: News,
    { network, returnValues: { _sender } }: ContractEventLog,
    parties: Promise<KnownParties | undefined>,
  ): Promise<Issuer | undefined> {
    const read = async (): Promise<Issuer | undefined> => {
      const address = _sender ?? (await parties)?.issuer;
      if (address === undefined || (!address && news === 'TransferTo')) return undefined;
      return { address, isApproved: address !== '' && (await this.approvals.answerOn(network, address)) };
    };
    return withTimeout(answerTimeout, read()).catch(() => undefined);
  }

  /** Undefined if no name is known in time. */
  private nameOf({ network, returnValues }: ContractEventLog): Promise<string | undefined> {
    const read = async () => genuineProductName(await this.zerlin.waitForWallet(network), returnValues._tokenId!);
    return withTimeout(answerTimeout, read()).catch(() => undefined);
  }

  private async toast(message: string, header?: string): Promise<void> {
    await this.interruptions.allowed(); // it would cover the congratulation, or how to choose a PIN
    this.toaster.show({ message, header, position: 'top', duration: toastDuration });
  }
}

const hour = 3_600_000;

/** Allows five different things an hour, and each of them once. */
class HourlyLimit {
  /** When each was allowed, by `Date.now()`, which goes on while the phone sleeps. */
  private readonly allowed = new Map<string, number>();

  take(key: string): boolean {
    const now = Date.now();
    for (const [other, since] of this.allowed) if (Math.abs(now - since) >= hour) this.allowed.delete(other);
    if (this.allowed.has(key) || this.allowed.size >= 5) return false;
    this.allowed.set(key, now);
    return true;
  }
}

const isDeletion = ({ returnValues }: ContractEventLog): boolean =>
  isSameAddress(String(returnValues['_to']), burnAddress);
