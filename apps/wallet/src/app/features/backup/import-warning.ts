import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { first, firstValueFrom, type Observable } from 'rxjs';
import { ChainType } from '../../../config/chain-types';
import { UserService, type BackupStatusRecord } from '../../core/account/user.service';
import { ZerlinService, walletTimeout } from '../../core/account/zerlin.service';
import { pathOf, rememberPage } from '../../core/platform/app-urls';
import { NavigationService } from '../../core/platform/navigation.service';
import { Dialogs } from '../../core/ui/dialogs';
import { BadgeClaimService } from '../badges/badge-claim.service';
import { lastBadgesOf } from '../badges/poap-cache';
import type { PoapNft } from '../badges/poap-records';
import { PoapService } from '../badges/poap.service';
import type { TokenSummary } from '../certificates/indexing/indexing-records';
import { ConfirmedTransfersService, afterTransfers } from '../certificates/owned/confirmed-transfers.service';
import { OwnedCertificatesService } from '../certificates/owned/owned-certificates.service';
import { PendingNftService } from '../certificates/promised/pending-nft.service';
import { keyOf } from '../certificates/reading/held-certificate';
import { recheckTimeout } from '../certificates/reading/read-timeout';
import { SessionService } from '../unlock/session.service';
import { BackupCloud } from './backup-cloud';
import { BackupReader } from './backup-reader';
import { HeldOnChain } from './held-on-chain';
import { isDoubt, isMoney, type Holding } from './holding';

/** Milliseconds for which the user waits for a service, behind the loader. */
const warningTimeout = 10_000;

/** Warns the user before another wallet takes the place of one whose certificates, badges or money would be lost. */
@Injectable({ providedIn: 'root' })
export class ImportWarning {
  private readonly badgeClaims = inject(BadgeClaimService);
  private readonly badges = inject(PoapService);
  private readonly cloud = inject(BackupCloud);
  private readonly confirmed = inject(ConfirmedTransfersService);
  private readonly dialogs = inject(Dialogs);
  private readonly heldOnChain = inject(HeldOnChain);
  private readonly loader = inject(LoaderService);
  private readonly owned = inject(OwnedCertificatesService);
  private readonly pending = inject(PendingNftService);
  private readonly reader = inject(BackupReader);
  private readonly router = inject(Router);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  /**
   * What the user has agreed to lose. It holds on the page where they were asked, and on that for the words, until
   * somebody else may hold the phone.
   */
  private readonly agreed = new Set<Holding>();

  constructor() {
    inject(NavigationService).currentRoute.subscribe((url) => {
      if (pathOf(url) !== '/backup-import') this.agreed.clear();
    });
    inject(SessionService).$resumedLocked.subscribe(() => this.agreed.clear());
  }

  /**
   * Whether the wallet may be replaced. Asks the user first if it has no backup and owns, or may own, anything. What
   * they have agreed to lose is not asked about again. False also if a link has led them to another page meanwhile.
   */
  async mayReplaceWallet(closeOn?: Observable<unknown>): Promise<boolean> {
    const isStillHere = rememberPage(this.router);
    const losses = await this.loader.during(() => this.whatWouldBeLost());
    if (!isStillHere()) return false;
    if (losses.every((loss) => this.agreed.has(loss))) return true;
    const isAgreed = await this.dialogs.confirm({
      header: 'Import.hazardModal.title',
      message: warningOf(losses),
      yes: 'Import.hazardModal.buttons.ok',
      no: 'Import.hazardModal.buttons.cancel',
      closeOn,
    });
    // A service that falls silent after a known loss was agreed to is no news.
    if (isAgreed) for (const loss of [...losses, 'unknown', 'unrefuted'] as const) this.agreed.add(loss);
    return isAgreed;
  }

  private async whatWouldBeLost(): Promise<Holding[]> {
    // Also known while the wallet can't be opened.
    const address = await withTimeout(walletTimeout, firstValueFrom(this.zerlin.$expectedAddress.pipe(first(Boolean))));
    const records = await firstValueFrom(this.user.getBackups());
    const backups = records.filter((record) => record.address === address && record.isBackedUp);
    if (backups.some(({ type }) => type === 'manual')) return [];

    const holdings = this.whatIsHeldBy(address);
    holdings.catch(() => undefined); // nobody waits for it if there is a backup
    const found = await withTimeout(warningTimeout, this.lookInCloud()).catch(() => undefined);
    const isRefuted = ({ type, email }: BackupStatusRecord): boolean =>
      type === found?.type && (!email || email === found.email);
    return found?.isBackedUp || !backups.every(isRefuted) ? [] : holdings;
  }

  /** Rejects if the user would have to sign in. */
  private async lookInCloud(): ReturnType<BackupReader['check']> {
    await (await this.cloud.store()).signInSilently?.();
    return this.reader.check();
  }

  /** What a service does not tell within the time limit counts as unknown. */
  async whatIsHeldBy(address: string, timeLimit = warningTimeout): Promise<Holding[]> {
    // Always the main networks too: the lists may show the test products.
    const chainTypes = new Set([ChainType.mainnet, await firstValueFrom(this.user.$chainType.get())]);
    const isPendingKnown = await this.pending.restore(address);
    const holdings = await Promise.all([
      this.badgesOf(address, timeLimit),
      this.whatIsClaimed(timeLimit),
      ...[...chainTypes].flatMap((chainType) => [
        this.certificatesOf(chainType, address, timeLimit),
        this.whatIsPromised(chainType, timeLimit),
      ]),
      this.heldOnChain.by(address, [...chainTypes], Math.min(timeLimit, recheckTimeout)),
    ]);
    return isPendingKnown ? holdings.flat() : [...holdings.flat(), 'unknown'];
  }

  private async badgesOf(address: string, timeLimit: number): Promise<Holding[]> {
    const idOf = ({ tokenId, event }: PoapNft): Holding => `badge/${tokenId ?? event.id}`;
    const known = lastBadgesOf(address).map(idOf);
    const read = withTimeout(timeLimit, firstValueFrom(this.badges.getBadgesOf(address)));
    return read.then(
      (badges) => (badges.length ? badges.map(idOf) : known),
      () => [...known, 'unknown'],
    );
  }

  private async whatIsClaimed(timeLimit: number): Promise<Holding[]> {
    const isAwaitingBadge = withTimeout(timeLimit, this.badgeClaims.isAwaitingBadge()).catch(() => true);
    return this.confirmed.hasUnconfirmedClaim || (await isAwaitingBadge) ? ['unrefuted'] : [];
  }

  /** A brand can take longer than the week for which its promise is listed. It can't keep one that is refuted. */
  private async whatIsPromised(chainType: ChainType, timeLimit: number): Promise<Holding[]> {
    const check = this.pending.checkOwners(chainType, this.pending.getPromisedNfts(chainType));
    await withTimeout(timeLimit, check).catch(() => undefined);
    const promised = this.pending.getPromisedNfts(chainType);
    return promised.filter(({ isRefuted }) => !isRefuted).map(keyOf);
  }

  /** While the indexing API is silent, what this phone has claimed is known all the same. */
  private async certificatesOf(chainType: ChainType, address: string, timeLimit: number): Promise<Holding[]> {
    const idOf = ({ network, tokenId }: TokenSummary): Holding => keyOf({ network, certificateId: tokenId });
    try {
      const { tokens, hasOthers } = await withTimeout(timeLimit, this.owned.listForImport(chainType, address));
      return hasOthers ? [...tokens.map(idOf), 'others'] : tokens.map(idOf);
    } catch {
      const claimed = afterTransfers([], await this.confirmed.listOf(chainType, address));
      return [...claimed.map(idOf), 'unknown'];
    }
  }
}

function warningOf(losses: readonly Holding[]): string {
  if (losses.some(isMoney)) return 'Import.hazardModal.money';
  return losses.every(isDoubt) ? 'Import.hazardModal.unknown' : 'Import.hazardModal.description';
}
