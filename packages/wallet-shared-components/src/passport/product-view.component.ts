import { AsyncPipe, NgTemplateOutlet } from '@angular/common';
import {
  Component,
  ElementRef,
  computed,
  effect,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import type { IdentitySummary, ProofCheckResult } from '@zerlin/zerlinjs';
import type { Observable } from 'rxjs';
import { CustomThemeWrapperComponent } from '../common/custom-theme-wrapper.component';
import type { CertificateDisplay, ExternalContent } from '../display';
import { brandName } from '../display/brand';
import { linksOf } from '../display/entries';
import { ImageSourcePipe } from '../pipes/pipes';
import { isScriptAddress } from '../pipes/script-address';
import { BrandBandComponent } from './brand-band.component';
import { DescriptionComponent } from './details/description.component';
import { LabelIconComponent } from './details/label-icon.component';
import { LinkListComponent } from './details/link-list.component';
import { ProductHeadingComponent } from './details/product-heading.component';
import { CallToActionComponent } from './footers/call-to-action.component';
import { ClaimSwiperComponent } from './footers/claim-swiper.component';
import { ProofFooterComponent } from './footers/proof-footer.component';
import { galleryOf, type Gallery, type GalleryItem } from './media/gallery';
import { MediaViewerComponent } from './media/media-viewer.component';
import { ThumbnailsComponent } from './media/thumbnails.component';
import { OwnerBarComponent } from './owner-bar.component';

export interface PassportLabel {
  title: string;
  icon: string;
}

/** One certificate's passport. It only shows and reports taps: the host decides what follows. It fills its host. */
@Component({
  selector: 'app-product-view',
  imports: [
    AsyncPipe,
    BrandBandComponent,
    CallToActionComponent,
    ClaimSwiperComponent,
    CustomThemeWrapperComponent,
    DescriptionComponent,
    ImageSourcePipe,
    IonButton,
    IonContent,
    LabelIconComponent,
    LinkListComponent,
    MediaViewerComponent,
    NgTemplateOutlet,
    OwnerBarComponent,
    ProductHeadingComponent,
    ProofFooterComponent,
    ThumbnailsComponent,
    TranslatePipe,
  ],
  templateUrl: './product-view.component.html',
  styleUrl: './product-view.component.scss',
})
export class ProductViewComponent {
  readonly certificateDisplay = input<CertificateDisplay | null>();
  readonly identity = input<Pick<IdentitySummary, 'data'> | null>();
  readonly labels = input<readonly PassportLabel[] | null>();
  readonly pendingEventsLength = input<number | null>();
  readonly unreadNotification = input<Observable<number>>();
  readonly isMissing = input<boolean>();
  readonly isStolen = input<boolean>();
  /** The product's name, while the page is scrolled, and the owner's buttons. */
  readonly displayNavBar = input<boolean>();
  readonly displayOwnerBar = input(true);
  /** False where a tap on the brand's logo would lead nowhere. */
  readonly hasBrandPage = input(true);
  readonly displayHistoryBtn = input(true);
  readonly displayViewCert = input(true);
  /** Turning true emits `onShowProofModal`. */
  readonly showProof = input<boolean>();

  // The footers. Of those that are switched on, the first in this list shows.
  readonly isRequestableButton = input<boolean>();
  readonly isClaiming = input(false);
  readonly requestableFooter = input<boolean>();
  readonly isClaimedPendingCertificate = input<boolean>();
  readonly isClaimUnconfirmed = input<boolean>();
  /** Replaces the line of `requestableFooter` while it is not known who can own the certificate. */
  readonly ownershipCheck = input<'running' | 'failed'>();
  /** The owner has opened a newer code than the one that led here. */
  readonly isCodeReplaced = input<boolean>();
  readonly CTAButtonLabel = input<string | null>();
  readonly linkButtonLabel = input<string | null>();
  readonly allowClaimWithAddress = input(false);
  readonly proofFooter = input<boolean>();
  /** Null if it could not be checked. */
  readonly proof = input<ProofCheckResult | null>();

  // Hosts may bind these; the view does not read them.
  readonly certificateId = input<string | number>();
  readonly passphrase = input<string>();
  readonly method = input<string>();
  readonly address = input<string>();
  readonly actionMenuItems = input<readonly unknown[]>();
  readonly events = input<unknown>();

  /* eslint-disable @angular-eslint/no-output-on-prefix -- the names that hosts bind */
  readonly onBrandClick = output();
  /** A row's own link, a link of the description (type "external") or an AR asset (type "system"). */
  readonly onLinkClick = output<ExternalContent>();
  readonly onSwipeClick = output();
  readonly onMessageClick = output();
  readonly onShowProofModal = output();
  readonly onRetryCheck = output();
  readonly onClickViewCert = output();
  readonly onClickHistory = output();
  /** The address of the transparency document. */
  readonly onClickTransaprency = output<string>();
  readonly onClickTransparencyItems = output();
  /** The label's title. */
  readonly onClickLabelModal = output<string>();
  readonly onClickPGeneve = output();
  readonly onClickSwissMade = output();
  readonly onClickMore = output<Event>();
  readonly onClickCtaButton = output<Event>();
  /** The address of the picture to lay over a shared photo. */
  readonly onClickShareBtn = output<string>();
  /** The wallet address that the user entered. */
  readonly onClickClaimBtn = output<string>();
  /* eslint-enable @angular-eslint/no-output-on-prefix */
  /** Emits when the slider is touched, before `onSwipeClick`, which may not follow. */
  readonly sliderTouched = output();

  // For hosts that scroll to a section: its `offsetTop` counts from the top of the scrolled content.
  readonly scrollElement = viewChild.required(IonContent);
  readonly productMainImg = viewChild<unknown, ElementRef<HTMLElement>>('productMainImg', { read: ElementRef });
  readonly walletDescription = viewChild<unknown, ElementRef<HTMLElement>>('walletDescription', { read: ElementRef });
  readonly productLinks = viewChild<unknown, ElementRef<HTMLElement>>('productLinks', { read: ElementRef });

  readonly isScrolled = signal(false);

  /** The last record given, so that the passport stays on the screen while its host reads anew. */
  protected readonly record = linkedSignal<CertificateDisplay | null | undefined, CertificateDisplay | undefined>({
    source: this.certificateDisplay,
    computation: (record, previous) => record ?? previous?.value,
  });
  protected readonly isOwner = computed(() => this.record()?.isOwner === true);
  protected readonly overlayImg = computed(
    () => this.record()?.otherMedias?.find(({ type }) => type === 'shareOverlay')?.url,
  );

  protected readonly gallery = computed(() => galleryOf(this.record()));
  /** When the certificate is read again, the selected medium stays if it is still there. */
  protected readonly selection = linkedSignal<Gallery, GalleryItem | undefined>({
    source: this.gallery,
    computation: ({ items, initial }, previous) =>
      items.find(({ kind, url }) => kind === previous?.value?.kind && url === previous.value.url) ?? initial,
  });
  /** Once hidden, the strip stays hidden, unless that was for a placeholder. */
  protected readonly hideMiniPreview = linkedSignal<CertificateDisplay | undefined, boolean>({
    source: this.record,
    computation: (record, previous) =>
      (!!record && !this.gallery().hasChoice) || (!!previous?.value && !previous.source?.inError),
  });

  protected readonly footerTranslateParam = computed(() => ({ brandName: brandName(this.identity()) ?? '' }));
  protected readonly ownershipStatus = computed(() => {
    if (this.isClaimedPendingCertificate()) return 'CertificateInfos.AlreadyClaimed';
    if (this.isClaimUnconfirmed()) return 'CertificateInfos.claimUnconfirmed';
    if (this.isOwner()) return 'CertificateInfos.AlreadyOwner';
    if (this.isCodeReplaced()) return 'CertificateInfos.codeReplaced';
    const hostedWallet = linksOf(this.identity()?.data?.externalContents).some(({ type }) => type === 'hostedWallet');
    // `hostedWallet` puts the brand's name into the wallet's own words. A forger's name could ask for the recovery phrase.
    return hostedWallet && this.record()?.isCertificateValid
      ? 'CertificateInfos.hostedWallet'
      : 'CertificateInfos.CannotGetOwnership';
  });

  constructor() {
    effect(() => {
      if (this.showProof()) untracked(() => this.onShowProofModal.emit());
    });
  }

  protected linkClick(link: ExternalContent): void {
    if (!isScriptAddress(link.url)) this.onLinkClick.emit(link);
  }
}
