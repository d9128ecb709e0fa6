import { Component, DOCUMENT, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { addIcons } from 'ionicons';
import { trashOutline } from 'ionicons/icons';
import { Subject, catchError, combineLatest, defer, of, startWith, switchMap, type Observable } from 'rxjs';
import { getNetworkOfType } from '../../../../config/chain-types';
import { environment } from '../../../../environments/environment';
import { CertificateCache } from '../../../core/account/certificate-cache';
import { UserService } from '../../../core/account/user.service';
import { ZerlinService, walletTimeout } from '../../../core/account/zerlin.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { messageOfFailure } from '../../../core/platform/failures';
import { StorageService } from '../../../core/platform/storage.service';
import { Dialogs } from '../../../core/ui/dialogs';
import { BackupCloud } from '../../backup/backup-cloud';
import { BackupService } from '../../backup/backup.service';
import { HandleLinkService } from '../../incoming-links/handle-link.service';
import { MIVEXService } from '../../rooms/mivex.service';
import { IsAuthGuard } from '../../unlock/is-auth.guard';
import { LostWalletService } from '../../unlock/lost-wallet.service';
import { OwnerConsent } from '../../unlock/owner-consent';
import { ConnectedAppsComponent } from '../connected-apps/connected-apps.component';
import { FlipListComponent } from './flip-list.component';

/** In whole coins. */
type Balances = Record<'poa' | 'zelk', number>;

/** What support and developers need on a phone: balances, stores to clear, feature flips, and a field for links. */
@Component({
  selector: 'app-developer-tools',
  imports: [ConnectedAppsComponent, FlipListComponent, IonButton, IonIcon, IonToggle, TranslatePipe],
  templateUrl: './developer-tools.component.html',
  styleUrls: ['../rows.scss', './developer-tools.component.scss'],
})
export class DeveloperToolsComponent {
  private readonly backup = inject(BackupService);
  private readonly certificateCache = inject(CertificateCache);
  private readonly consent = inject(OwnerConsent);
  private readonly dialogs = inject(Dialogs);
  private readonly document = inject(DOCUMENT);
  private readonly guard = inject(IsAuthGuard);
  private readonly links = inject(HandleLinkService);
  private readonly lostWallet = inject(LostWalletService);
  private readonly rooms = inject(MIVEXService);
  private readonly storage = inject(StorageService);
  private readonly toaster = inject(ToasterService);
  private readonly user = inject(UserService);
  private readonly zerlin = inject(ZerlinService);
  protected readonly retries = new Subject<void>();

  protected readonly coins = [
    { name: 'poa', label: 'Settings.poaBalance' },
    { name: 'zelk', label: 'Settings.zelkBalance' },
  ] as const;
  protected readonly hasICloud = inject(BackupCloud).type === 'icloud';

  /** The balances on the wallet's current network. Null when they could not be read, undefined while they are. */
  protected readonly balances = toSignal(
    combineLatest([
      this.user.$chainType.get(),
      this.zerlin.$expectedAddress, // a replaced wallet has other balances
      this.retries.pipe(startWith(undefined)),
    ]).pipe(switchMap(([chainType]) => this.readBalances(getNetworkOfType(chainType)))),
  );

  constructor() {
    addIcons({ trashOutline });
  }

  protected switchWaitingIdentity(isWaitingIdentity: boolean): void {
    this.zerlin.switchWaitingIdentity(isWaitingIdentity).subscribe();
  }

  protected readonly onMIVEXLink = singleFlight(() =>
    this.succeeds(() => this.rooms.navigateToMIVEXLink(environment.rooms.lounge)),
  );

  protected readonly clearNativeStorage = singleFlight(async () => {
    if (!(await this.isSure('Settings.clearStorage', 'Settings.clearWarning.storage'))) return;
    const isCleared = await this.succeeds(async () => {
      await this.certificateCache.clear(); // or the cache would look for entries that are gone
      await this.storage.clearNativeStorage();
    });
    if (isCleared) this.toaster.show({ message: 'Settings.clearNativeStorage' });
  });

  protected readonly clearSecureStorage = singleFlight(async () => {
    if (!(await this.isOwnerSure('Settings.clearSecureStorage', 'Settings.clearWarning.secureStorage'))) return;
    await this.lostWallet.removeWallet();
    // Restart the app, whose services still hold the old wallet.
    this.document.location.replace(this.document.baseURI);
  });

  protected readonly clearCloudBackup = singleFlight(async () => {
    if (!(await this.isOwnerSure('Settings.clearICloudBackup', 'Settings.clearWarning.iCloud'))) return;
    await this.succeeds(() => this.backup.clearBackup());
  });

  protected readonly onDeepLink = singleFlight(async (field: HTMLInputElement) => {
    const link = field.value;
    field.value = '';
    await this.links.openCertificate(link).catch(() => undefined); // the user has been told
  });

  private readBalances(network: Network): Observable<Balances | null | undefined> {
    const read = async (): Promise<Balances> => {
      const { methods } = await this.zerlin.waitForWallet(network);
      const [poa, zelk] = await Promise.all([methods.balanceOfPoa(), methods.balanceOfZelk()]);
      return { poa: wholeCoins(poa), zelk: wholeCoins(zelk) };
    };
    return defer(() => withTimeout(walletTimeout, read())).pipe(
      catchError((error: unknown) => {
        console.warn('The balances were not read', error);
        return of(null);
      }),
      startWith(undefined),
    );
  }

  private async isOwnerSure(header: string, message: string): Promise<boolean> {
    if (!(await this.guard.choosePinIfNone())) return false;
    return !!(await this.consent.ask((closeOn) => this.isSure(header, message, closeOn), { purpose: header }));
  }

  private isSure(header: string, message: string, closeOn?: Observable<unknown>): Promise<boolean> {
    return this.dialogs.confirm({ header, message, closeOn });
  }

  private async succeeds(action: () => Promise<unknown>): Promise<boolean> {
    try {
      await action();
      return true;
    } catch (error) {
      console.warn('A developer tool failed', error);
      this.toaster.toastMessage(messageOfFailure(error));
      return false;
    }
  }
}

/** Cut off after three decimals, so that it never shows more than there is. */
const wholeCoins = (smallestUnits: string): number => Number(BigInt(smallestUnits) / 10n ** 15n) / 1000;
