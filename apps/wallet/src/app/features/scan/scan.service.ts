import { Injectable, inject } from '@angular/core';
import { injectLazily } from '@zerlinprivate/wallet-shared-components/frame';
import { Subject } from 'rxjs';
import { NfcReader } from '../../core/native/nfc';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { IsAuthGuard } from '../unlock/is-auth.guard';
import { linkOfTag } from './tag-link';

/** The key of what an iPhone says of a tag without a link. */
export const nothingOnTag = 'Scan.nothingOnTag';

/** Opens the links on NFC tags, on any page. It loads with the first screen, so the camera is in `ScannerService`. */
@Injectable({ providedIn: 'root' })
export class ScanService {
  private readonly eventLogger = inject(EventLoggerService);
  private readonly guard = inject(IsAuthGuard);
  private readonly links = injectLazily(() =>
    import('../incoming-links/handle-link.service').then((m) => m.HandleLinkService),
  );
  private readonly nfc = inject(NfcReader);
  private readonly tagRead = new Subject<string | undefined>();
  private isListening = false;
  private latestTag?: symbol;

  /**
   * Emits after each tag, with the key of the reason if it leads nowhere, and when an iPhone's reading sheet is closed
   * without one.
   */
  readonly $tagRead = this.tagRead.asObservable();

  /** A second call changes nothing. */
  init(): void {
    if (this.isListening) return;
    this.isListening = true;
    this.nfc.listen(
      (payload) => void this.openTag(payload).then((problem) => this.tagRead.next(problem)),
      () => this.tagRead.next(undefined),
    );
  }

  isNFCEnabled(): Promise<boolean> {
    return this.nfc.isEnabled();
  }

  /** Opens the iPhone's reading sheet. The tag arrives at the listener that `init` has added. */
  scanNFC(): Promise<void> {
    return this.nfc.beginSession();
  }

  /** Resolves with the key of the reason if the tag leads nowhere. The user has seen it, unless the tag is blank. */
  private async openTag(payload?: readonly number[]): Promise<string | undefined> {
    this.eventLogger.logEvent('scan_nft');
    try {
      const link = linkOfTag(payload);
      if (link && (await this.mayOpen())) await (await this.links()).openCertificate(link);
      return link ? undefined : nothingOnTag;
    } catch (error) {
      // The link handler has already told the user.
      console.warn('The tag was not opened', error);
      return (error as { cause?: string }).cause;
    }
  }

  /**
   * A tag that comes while the PIN page is open waits until that closes, and then for the PIN if the session is still
   * locked. Of several, the last one counts.
   */
  private async mayOpen(): Promise<boolean> {
    const tag = (this.latestTag = Symbol());
    if (!this.guard.isPinPageOpen) return true;
    await this.guard.pinPageClosed();
    return this.latestTag === tag && !!(await this.guard.unlock({ purpose: 'Pin.opensTag' }));
  }
}
