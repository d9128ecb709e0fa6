import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { Interruptions } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom, map, merge, of } from 'rxjs';
import { pathOf } from '../../../core/platform/app-urls';
import { NavigationService } from '../../../core/platform/navigation.service';
import { BackupCheckService } from '../../backup/backup-check.service';
import { IsAuthGuard } from '../../unlock/is-auth.guard';

/** Leads through the claim of a certificate or a badge, and through what follows it. */
@Injectable({ providedIn: 'root' })
export class ClaimSteps {
  private readonly auth = inject(IsAuthGuard);
  private readonly backupCheck = inject(BackupCheckService);
  private readonly interruptions = inject(Interruptions);
  private readonly navigation = inject(NavigationService);
  private readonly router = inject(Router);

  /**
   * If `claim` resolves with true, the congratulation follows, then the choice of a PIN and the reminder of a backup.
   * Links wait until the PIN is chosen. If the user leaves the page, links wait no longer, and no further step opens.
   */
  async lead(claim: () => Promise<boolean>, congratulate: () => Promise<unknown>): Promise<void> {
    const $left = this.navigation.leaving(pathOf(this.router.url)).pipe(map(() => false));
    const isHere = (): Promise<boolean> => firstValueFrom(merge($left, of(true)));
    const isClaimed = await this.interruptions.holdDuring(async () => {
      if (!(await claim())) return false;
      await congratulate();
      if (await isHere()) await this.auth.choosePinIfNone();
      return true;
    }, firstValueFrom($left));
    if (!isClaimed) return;
    await this.interruptions.allowed(); // a link that has waited opens now, and the reminder is left for the next time
    if (await isHere()) await this.backupCheck.displayIfNeededBackUpModal();
  }
}
