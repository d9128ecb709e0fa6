import { Injectable, inject } from '@angular/core';
import { LoaderService } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom } from 'rxjs';
import { ChainType } from '../../../config/chain-types';
import { UserService } from '../../core/account/user.service';
import { ZerlinService, walletTimeout } from '../../core/account/zerlin.service';
import { Dialogs } from '../../core/ui/dialogs';
import { PendingNftService } from '../certificates/pending-nft.service';
import { ZerlinBlockchainProxyService } from '../certificates/zerlin-blockchain-proxy.service';

/** Warns the user before another wallet takes the place of one whose certificates would be lost. */
@Injectable({ providedIn: 'root' })
export class ImportWarning {
  private readonly dialogs = inject(Dialogs);
  private readonly indexing = inject(ZerlinBlockchainProxyService);
  private readonly loader = inject(LoaderService);
  private readonly pending = inject(PendingNftService);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);

  /** Whether the wallet may be replaced. Asks the user first if it has no backup and owns, or may own, certificates. */
  async mayReplaceWallet(): Promise<boolean> {
    const hasCertificatesToLose = await this.loader.during(
      async () => !(await this.isBackedUp()) && this.ownsCertificates(),
    );
    if (hasCertificatesToLose === false) return true;
    return this.dialogs.confirm({
      header: 'Import.hazardModal.title',
      message: hasCertificatesToLose ? 'Import.hazardModal.description' : 'Import.hazardModal.unknown',
      yes: 'Import.hazardModal.buttons.ok',
      no: 'Import.hazardModal.buttons.cancel',
    });
  }

  private async isBackedUp(): Promise<boolean> {
    const address = await this.zerlin.waitForAddress(walletTimeout);
    const records = await firstValueFrom(this.user.getBackups());
    return records.some((record) => record.address === address && record.isBackedUp);
  }

  /** Undefined if none was found and the indexing API could not be asked: its outage must not prevent a restore. */
  private async ownsCertificates(): Promise<boolean | undefined> {
    const wallet = await this.zerlin.waitForWallet(undefined, walletTimeout);
    // Always the main networks too: a scanned test certificate switches the chain type.
    const chainTypes = new Set([ChainType.mainnet, await firstValueFrom(this.user.$chainType.get())]);
    const answers = await Promise.all([
      // Bypasses the SDK's cache, which may lack a certificate that was just claimed.
      wallet.methods.getCertificatesId(true).then((ids) => ids.length > 0),
      ...[...chainTypes].map(
        (chainType) =>
          this.pending.getPendingNfts(chainType).length > 0 ||
          this.indexing.ownsCertificates(chainType, wallet.address).catch(() => undefined),
      ),
    ]);
    if (answers.includes(true)) return true;
    return answers.includes(undefined) ? undefined : false;
  }
}
