import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { ZerlinService, walletTimeout } from '../../core/account/zerlin.service';
import { singleFlight } from '../../core/helpers/single-flight';
import { rememberPage } from '../../core/platform/app-urls';
import { Dialogs } from '../../core/ui/dialogs';
import { isBackupOf, type BackupEntry } from './backup-format';
import { BackupService } from './backup.service';
import { ImportWarning } from './import-warning';
import type { ImportOutcome } from './restore-cloud/import-popover.component';

/** Milliseconds for which a claim waits for iCloud, and then to learn whether the wallet owns something. */
const offerTimeout = 3000;

/**
 * Offers the backups in iCloud to a wallet that owns nothing and has no backup itself, until its user has decided. That
 * is the wallet of a new iPhone, whose owner may have another one.
 */
@Injectable({ providedIn: 'root' })
export class ImportOffer {
  private readonly backup = inject(BackupService);
  private readonly dialogs = inject(Dialogs);
  private readonly loader = inject(LoaderService);
  private readonly router = inject(Router);
  private readonly warning = inject(ImportWarning);
  private readonly zerlin = inject(ZerlinService);

  /** The address of the wallet whose user has decided in this run. */
  private decidedFor?: string;

  /** If the user has moved on meanwhile, perhaps by a link, the offer is left for the next time. */
  async make(hasMovedOn: () => boolean): Promise<void> {
    const backups = await this.findBackups();
    if (backups.length && !hasMovedOn()) await this.show(backups);
  }

  /**
   * The user must decide by a button: a stray tap would send the claim to the new wallet. "failed" also if a link has led
   * them elsewhere before they have decided.
   */
  async makeBeforeClaim(): Promise<ImportOutcome> {
    const isStillHere = rememberPage(this.router);
    const backups = await this.loader.during(() => this.findBackups());
    if (!backups.length) return undefined;
    return isStillHere() ? this.show(backups, { backdropDismiss: false }) : 'failed';
  }

  private readonly show = singleFlight(
    async (backups: readonly BackupEntry[], options?: { backdropDismiss: boolean }): Promise<ImportOutcome> => {
      const address = await this.zerlin.waitForAddress();
      const isStillHere = rememberPage(this.router);
      const { ImportPopoverComponent } = await import('./restore-cloud/import-popover.component');
      const outcome = await this.dialogs.popover(ImportPopoverComponent, {
        inputs: { backups, restarts: false },
        cssClass: 'backup-popover',
        ...options,
      });
      if (!outcome && !isStillHere()) return 'failed';
      if (outcome !== 'failed') this.decidedFor = address;
      return outcome;
    },
  );

  /** iCloud can still be empty on a new phone, so nothing found is no reason not to look again. */
  private async findBackups(): Promise<BackupEntry[]> {
    const address = await this.zerlin.waitForAddress(walletTimeout);
    if (this.decidedFor === address || (await firstValueFrom(this.backup.hasBackup()))) return [];
    const backups = await withTimeout(offerTimeout, this.backup.getBackupsId());
    if (!backups.length || backups.some(isBackupOf(address))) return [];
    // What can't be learnt does not count: the import itself warns of what may be lost.
    const holdings = await this.warning.whatIsHeldBy(address, offerTimeout);
    return holdings.some((holding) => holding !== 'unknown') ? [] : backups;
  }
}
