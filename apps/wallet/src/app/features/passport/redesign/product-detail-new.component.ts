import {
  Component,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import {
  authenticityTexts,
  labelledSerialNumbers,
  type Authenticity,
} from '@zerlinprivate/wallet-shared-components/display';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { holdBack } from '../../../core/helpers/hold-back';
import { statusBarOfPage } from '../../../core/platform/status-bar.service';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { CopyTextService } from '../../../core/ui/copy-text.service';
import { ActionButtonComponent } from '../../../core/ui/kit/action-button.component';
import { ClaimSliderComponent } from '../../../core/ui/kit/claim/claim-slider.component';
import { NftStatusComponent, type NftStatusItem } from '../../../core/ui/kit/claim/nft-status.component';
import type { IconConfig } from '../../../core/ui/kit/icon.component';
import type { ListItemConfig } from '../../../core/ui/kit/list/list-item.component';
import { ListComponent } from '../../../core/ui/kit/list/list.component';
import { MediaCarouselFullscreenComponent } from '../../../core/ui/kit/media/media-carousel-fullscreen.component';
import {
  slidesOf,
  stillOf,
  type FullscreenRequest,
  type MediaCarouselItem,
} from '../../../core/ui/kit/media/media-carousel-item';
import { MediaCarouselComponent } from '../../../core/ui/kit/media/media-carousel.component';
import { DescriptionComponent } from '../../../core/ui/kit/page/description.component';
import { HeaderComponent } from '../../../core/ui/kit/page/header.component';
import { TitleComponent } from '../../../core/ui/kit/page/title.component';
import { authenticityOfProduct } from '../../certificates/product-summary/product-summary';
import type { PassportFooter } from './passport-footer';
import { ShownProduct } from './shown-product';
import { PassportSheets } from './sheets/passport-sheets.service';

/** An action of the owner. */
export interface PassportActionButton {
  /** Already translated. */
  title: string;
  icon: IconConfig;
  /** For screen readers, already translated. */
  iconLabel?: string;
  action: () => unknown;
}

interface PassportListSection {
  title: string;
  itemsList: ListItemConfig[];
}

/** The screen of a certificate or a badge in the redesigned look. */
@Component({
  selector: 'app-product-detail-new',
  imports: [
    ActionButtonComponent,
    ClaimSliderComponent,
    DescriptionComponent,
    HeaderComponent,
    IonButton,
    IonContent,
    ListComponent,
    MediaCarouselComponent,
    MediaCarouselFullscreenComponent,
    NftStatusComponent,
    TitleComponent,
    TranslatePipe,
  ],
  templateUrl: './product-detail-new.component.html',
  styleUrl: './product-detail-new.component.scss',
  host: { '[class.covered]': 'isFullscreen()', '[class.web]': 'isWeb' },
})
export class ProductDetailNewComponent {
  readonly footer = input.required<PassportFooter>();
  readonly buttons = input<readonly PassportActionButton[]>([]);
  /** How many of the brand's events wait for the owner's answer. */
  readonly pendingEvents = input(0);
  readonly isClaiming = input(false);
  /** The key of a warning that the product was declared lost or stolen. */
  readonly lossNotice = input<string>();
  /** Emits when the slider is touched, before `claim`, which may not follow. */
  readonly sliderTouched = output();
  readonly claim = output();
  readonly retry = output();

  private readonly copies = inject(CopyTextService);
  private readonly injector = inject(Injector);
  private readonly translate = inject(TranslateService);
  private readonly walletAddress = toSignal(inject(ZerlinService).$expectedAddress);

  protected readonly sheets = inject(PassportSheets);
  protected readonly shown = inject(ShownProduct);
  protected readonly isWeb = inject(WhatPlatformService).isPWA();

  private readonly fullscreen = signal(false);
  readonly isFullscreen = this.fullscreen.asReadonly();
  /** Counts slides, not items. When the certificate is read again, the same one stays if it is still there. */
  protected readonly currentMediaIndex = linkedSignal<MediaCarouselItem[], number>({
    source: () => slidesOf(this.shown.carouselItems()),
    computation: (slides, previous) => {
      const shown = previous?.source[previous.value]?.url;
      return Math.max(0, slides.map(({ url }) => url).indexOf(shown));
    },
  });

  private releaseBack?: () => void;
  private viewerOpener?: HTMLElement;

  private readonly brand = computed(() => this.shown.summary()?.identity);
  protected readonly header = computed(() => ({
    title: this.brand()?.brandName ?? '',
    img: this.brand()?.brandLogoSquare,
  }));
  protected readonly itemBackgroundPicture = computed(
    () =>
      this.shown.summary()?.medias.find(({ type }) => type === 'itemBackgroundPicture')?.url ||
      this.brand()?.itemBackgroundPicture,
  );
  protected readonly descriptionHeader = computed(() => ({
    title: this.shown.summary()?.name ?? '',
    icon: { image: { url: stillOf(slidesOf(this.shown.carouselItems())[0]), width: '72px', height: '72px' } },
  }));
  /** A certificate that is claimed, and not transferred yet, can't be passed on. */
  protected readonly isInWallet = computed(() => {
    const product = this.shown.summary();
    return !!product?.isOwner && !product.isRequestable;
  });
  protected readonly claimLoading = computed(() => ({
    isLoading: this.isClaiming(),
    label: this.text('Loader.fromBlockchain'),
  }));

  protected readonly propertiesItems = computed((): ListItemConfig[] =>
    labelledSerialNumbers(this.shown.summary(), 'redesign').map(({ label, value }) => ({
      title: this.text(label),
      subtitle: value,
      actionIcon: 'none',
    })),
  );

  private readonly authenticity = computed(() => authenticityOfProduct(this.shown.summary()!));

  /** The seal is further down, and nobody should claim a forged, unchecked or stolen product unwarned. */
  protected readonly warnings = computed((): NftStatusItem[] => {
    const authenticity = this.shown.isChecked && this.authenticity();
    const warnings: NftStatusItem[] = [];
    const warn = (key: string) => warnings.push({ type: 'error', icon: 'icon-cancel', label: this.text(key) });
    if (authenticity === 'notGenuine') warn('CertificateInfos.view.notVerified');
    if (authenticity === 'unknown') {
      const label = this.text('ProductVerifiedDetails.unchecked_certificate');
      warnings.push({ type: 'unknown', icon: 'icon-disconnected', label });
    }
    const lossNotice = this.lossNotice();
    if (lossNotice) warn(lossNotice);
    return warnings;
  });

  protected readonly sections = computed((): PassportListSection[] => {
    const product = this.shown.summary()!;
    const sections: PassportListSection[] = [
      { title: 'ProductDetails.utilities', itemsList: this.shown.linkRows(product.externalContents) },
      {
        title: product.isPassport ? 'ProductDetails.productPassport' : 'ProductDetails.nftDetails',
        itemsList: this.detailRows(),
      },
      { title: 'ProductDetails.walletInfos', itemsList: this.isInWallet() ? [this.walletRow()] : [] },
    ];
    return sections
      .filter(({ itemsList }) => itemsList.length)
      .map((section) => ({ ...section, title: this.text(section.title) }));
  });

  constructor() {
    statusBarOfPage(() => 'transparentBackground', this.isFullscreen);
  }

  protected openFullscreen({ currentMediaIndex }: FullscreenRequest): void {
    if (this.isFullscreen() || !this.shown.carouselItems().length) return;
    this.viewerOpener = document.activeElement as HTMLElement;
    this.currentMediaIndex.set(currentMediaIndex);
    this.fullscreen.set(true);
    if (this.isWeb) this.releaseBack = holdBack(() => this.closeFullscreen());
  }

  protected closeFullscreen(index = this.currentMediaIndex()): void {
    this.currentMediaIndex.set(index);
    this.fullscreen.set(false);
    this.releaseBack?.();
    afterNextRender(() => this.viewerOpener?.focus({ preventScroll: true }), { injector: this.injector });
  }

  private detailRows(): ListItemConfig[] {
    const product = this.shown.summary()!;
    const row = (title: string, icon: IconConfig, action: () => unknown): ListItemConfig => ({
      title: this.text(title),
      icon,
      actionIcon: 'link',
      action,
    });
    const glyph = (name: IconConfig['name']): IconConfig => ({ name, fontSize: 24 });
    const pending = this.pendingEvents();
    const history = row('ProductDetails.history', glyph('icon-history'), this.sheets.openHistoryModal);
    const transparency = row(
      'ProductDetails.transparency',
      glyph('icon-transparency'),
      this.sheets.openTransparencyModal,
    );
    const certification = row(
      'ProductDetails.brandCertification',
      marks[this.authenticity()],
      this.sheets.openBrandAuthenticityModal,
    );
    const verdict = this.text(authenticityTexts[this.authenticity()]);
    const logo = this.brand()?.brandLogoSquare;
    const aboutIcon = logo ? logoOf(logo) : glyph('icon-information');
    const about = row('ProductDetails.about', aboutIcon, this.sheets.openBrandModal);
    return [
      ...(this.shown.hasHistory ? [{ ...history, badge: { count: pending, enableBadge: pending > 0 } }] : []),
      ...(product.transparencyItems.length ? [transparency] : []),
      ...(this.shown.hasCertification() ? [{ ...certification, iconLabel: verdict }] : []),
      ...(this.brand() ? [{ ...about, highlightText: this.brand()!.brandName ?? '' }] : []),
    ];
  }

  private walletRow(): ListItemConfig {
    const address = this.walletAddress() ?? '';
    return {
      title: this.text('ProductDetails.wallet'),
      subtitle: address && `${address.slice(0, 4)}...${address.slice(-4)}`,
      icon: { name: 'icon-ethereum', fontSize: 24 },
      actionIcon: 'copy',
      original: address,
      action: () => this.copies.copy(address),
    };
  }

  private text(key: string): string {
    return this.translate.instant(key) as string;
  }
}

/** Glyphs, because a picture would be downloaded first on the web. */
const genuineMark: IconConfig = {
  name: 'icon-certificate-zerlin',
  fontSize: 37,
  backgroundColor: 'transparent',
  borderRadius: '0',
};
const marks: Record<Authenticity, IconConfig> = {
  genuine: genuineMark,
  notGenuine: { ...genuineMark, name: 'icon-certificate-zerlin-red' },
  unknown: { name: 'icon-disconnected', fontSize: 24 },
};

const logoOf = (url: string): IconConfig => ({
  width: '40px',
  height: '40px',
  borderRadius: '50%',
  border: '1px solid var(--color-rim)',
  backgroundColor: '#ffffff00',
  image: { url, width: '100%', height: '100%' },
});
