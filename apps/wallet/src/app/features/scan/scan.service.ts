import { Injectable, inject } from '@angular/core';
import { NfcReader } from '../../core/native/nfc';
import { EventLoggerService } from '../../core/reporting/event-logger.service';
import { HandleLinkService } from '../incoming-links/handle-link.service';
import { IsAuthGuard } from '../unlock/is-auth.guard';
import { linkOfTag } from './tag-link';

/** Opens the links on NFC tags, on any page. It loads with the first screen, so the camera is in `ScannerService`. */
@Injectable({ providedIn: 'root' })
export class ScanService {
  private readonly eventLogger = inject(EventLoggerService);
  private readonly guard = inject(IsAuthGuard);
  private readonly links = inject(HandleLinkService);
  private readonly nfc = inject(NfcReader);
  private isListening = false;
  private latestTag?: symbol;

  /** A second call changes nothing. */
  init(): void {
    if (this.isListening) return;
    this.isListening = true;
    this.nfc.listen((payload) => void this.openTag(payload));
  }

  isNFCEnabled(): Promise<boolean> {
    return this.nfc.isEnabled();
  }

  /** Opens the iPhone's reading sheet. The tag arrives at the listener that `init` has added. */
  scanNFC(): Promise<void> {
    return this.nfc.beginSession();
  }

  private async openTag(payload?: readonly number[]): Promise<void> {
    this.eventLogger.logEvent('scan_nft');
    try {
      const link = linkOfTag(payload);
      if (link && (await this.mayOpen())) await this.links.openCertificate(link);
    } catch (error) {
      // The link handler has already told the user.
      console.warn('The tag was not opened', error);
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
