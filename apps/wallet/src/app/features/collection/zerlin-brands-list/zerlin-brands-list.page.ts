import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed, toSignal } from '@angular/core/rxjs-interop';
import type { ActionSheetButton } from '@ionic/angular';
import { IonActionSheet } from '@ionic/angular/ion-action-sheet';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { brandName } from '@zerlinprivate/wallet-shared-components/display';
import { BrandListItemComponent } from '@zerlinprivate/wallet-shared-components/tiles';
import { checkmark } from 'ionicons/icons';
import { Subject, distinctUntilChanged, switchMap, type Observable } from 'rxjs';
import { UserService } from '../../../core/account/user.service';
import { NavigationService } from '../../../core/platform/navigation.service';
import { whileShown } from '../../../core/platform/while-shown';
import { singleFlight } from '../../../core/helpers/single-flight';
import { keepLastValue, readingOf, type Reading } from '../../../core/platform/reading';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { Dialogs } from '../../../core/ui/dialogs';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { IssuerApprovals } from '../../certificates/brands/issuer-approvals';
import { ZerlinApiService, type PartnerIdentity } from '../zerlin-api.service';
import { AskForBrandDialogComponent } from './ask-for-brand-dialog.component';

const pageUrl = '/tab/brands';

const nameOf = (brand: PartnerIdentity): string => (brandName(brand) ?? '').trim().toLowerCase();

const byName = (one: PartnerIdentity, other: PartnerIdentity): number => {
  const [first, second] = [nameOf(one), nameOf(other)];
  return first === second ? 0 : first < second ? -1 : 1;
};

/** The orders to choose from. The first one is the API's own. */
const orders: { label: string; text?: string; compare?: typeof byName }[] = [
  { label: 'Relevance', text: 'ZerlinBrandsList.relevance' },
  { label: 'A-Z', compare: byName },
  { label: 'Z-A', compare: (one, other) => byName(other, one) },
];

/** The directory of the brands that the maker works with, and the way to ask for another one. */
@Component({
  selector: 'app-zerlin-brands-list',
  imports: [
    BrandListItemComponent,
    IonActionSheet,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
    ReadFailedComponent,
    TranslatePipe,
  ],
  templateUrl: './zerlin-brands-list.page.html',
  styleUrl: './zerlin-brands-list.page.scss',
})
export class ZerlinBrandsListPage {
  private readonly api = inject(ZerlinApiService);
  private readonly dialogs = inject(Dialogs);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly navigation = inject(NavController);
  private readonly translate = inject(TranslateService);

  protected readonly approvals = inject(IssuerApprovals);
  protected readonly retries = new Subject<void>();
  private readonly $reading = whileShown(pageUrl, () => this.read(), this.retries).pipe(keepLastValue());
  /** Starts anew when the chain type is switched: each has its own brands. */
  protected readonly reading = toSignal(
    inject(UserService)
      .$chainType.get()
      .pipe(
        distinctUntilChanged(),
        switchMap(() => this.$reading),
      ),
  );

  private readonly selectedSortIndex = signal(0);
  protected readonly sortedIdentitiesSummary = computed(() => {
    const brands = this.reading()?.value;
    const { compare } = orders[this.selectedSortIndex()]!;
    return compare ? brands?.toSorted(compare) : brands;
  });
  /** The choices of the sheet while it is open. */
  protected readonly sortButtons = signal<ActionSheetButton[] | undefined>(undefined);
  private readonly sortSheet = viewChild(IonActionSheet);

  constructor() {
    inject(NavigationService)
      .leaving(pageUrl)
      .pipe(takeUntilDestroyed())
      .subscribe(() => void this.sortSheet()?.dismiss());
  }

  protected readonly onClickAskForNewBrand = singleFlight(async () => {
    this.eventLogger.logEvent('zerlin-brand-list_clickAskForNewBrand');
    await this.dialogs.modal(AskForBrandDialogComponent, { cssClass: 'auto-height' });
  });

  protected openSortDialog(): void {
    const buttons = orders.map(({ label, text = label }, index) => {
      const isSelected = index === this.selectedSortIndex();
      return {
        text: this.translate.instant(text) as string,
        icon: checkmark,
        cssClass: isSelected ? 'active' : '',
        htmlAttributes: { role: 'radio', 'aria-checked': String(isSelected) },
        handler: () => this.sortBrands(index),
      };
    });
    this.sortButtons.set(buttons);
  }

  protected onClickOnBrand(address: string): void {
    this.eventLogger.logEvent('zerlin-brand-list_clickOnBrand', { address });
    void this.navigation.navigateForward(['/brand-page', address]);
  }

  private sortBrands(index: number): void {
    if (index && index === this.selectedSortIndex()) return;
    this.selectedSortIndex.set(index);
    this.eventLogger.logEvent('zerlin-brand-list_sorted', { label: orders[index]!.label });
  }

  private read(): Observable<Reading<PartnerIdentity[]>> {
    this.eventLogger.logScreen('zerlin-brand-list');
    return readingOf(this.api.getIdentities());
  }
}
