import { AsyncPipe } from '@angular/common';
import { Component, Injector, computed, inject, linkedSignal } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import type { ViewDidEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { replaceLanguageIdentityContentWithFavUserLanguage } from '@zerlin/zerlinjs/languages';
import {
  DisplayMapperService,
  brandDescription,
  brandImageLogo,
  brandLinkType,
  brandName,
  doubtfulProseOf,
  lineOf,
  type BrandIdentity,
  type ExternalContent,
  type TypedValue,
} from '@zerlinprivate/wallet-shared-components/display';
import { ToasterService, isScriptAddress } from '@zerlinprivate/wallet-shared-components/frame';
import {
  BrandTextComponent,
  FadeInDirective,
  ImageProxyPipe,
  withoutPictures,
} from '@zerlinprivate/wallet-shared-components/tiles';
import { addIcons } from 'ionicons';
import { arrowBack, linkOutline, logoFacebook, logoInstagram, logoTwitter, logoYoutube } from 'ionicons/icons';
import { Subject, delay, map, merge, of, startWith, switchMap, tap, type Observable } from 'rxjs';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { openBrandLink } from '../../../core/platform/brand-address';
import { BrowserService } from '../../../core/platform/browser.service';
import { pathOf } from '../../../core/platform/app-urls';
import { NavigationService } from '../../../core/platform/navigation.service';
import { PageNetwork } from '../../../core/platform/page-network';
import { keepLastValue, readingOf, type Reading } from '../../../core/platform/reading';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { ReadFailedComponent } from '../../../core/ui/read-failed.component';
import { tellIfNotOpened } from '../../../core/ui/tell-if-not-opened';
import { PoapService } from '../../badges/poap.service';
import { isActionLink } from '../../brand-links/action-link';
import { IssuerApprovals } from '../../certificates/brands/issuer-approvals';
import {
  ZerlinBlockchainProxyService,
  type IndexedIssuer,
} from '../../certificates/indexing/zerlin-blockchain-proxy.service';
import { chooseIdentity, type ChosenIdentity } from './chosen-identity';

/** Longer descriptions start collapsed. Their markup counts. */
const collapsedAbove = 1000;

/** Milliseconds for which the page waits for the chain before it says that the brand could not be checked. */
const answerTime = 3000;

interface ShownBrand {
  /** Undefined for an approved brand, and for the badges, which nobody checks. */
  warning?: 'notVerified' | 'notChecked';
  name?: string;
  /** May hold markup. */
  description?: string;
  background: string;
  logo: string;
  accounts: TypedValue[];
  links: ExternalContent[];
}

/** An action link works on a certificate, and here is none. */
const canOpen = (address = ''): boolean => !!address.trim() && !isScriptAddress(address) && !isActionLink(address);

/**
 * A brand as it describes itself. Its identity comes from the indexing API, which proves nothing, so the page shows no
 * mark of authenticity. It warns of a brand that is not approved, and shows none of its pictures.
 */
@Component({
  selector: 'app-brand-page',
  imports: [
    AsyncPipe,
    BrandTextComponent,
    FadeInDirective,
    ImageProxyPipe,
    IonContent,
    IonIcon,
    ReadFailedComponent,
    TranslatePipe,
  ],
  templateUrl: './brand-page.page.html',
  styleUrl: './brand-page.page.scss',
})
export class BrandPage implements ViewDidEnter {
  private readonly approvals = inject(IssuerApprovals);
  private readonly badges = inject(PoapService);
  private readonly browser = inject(BrowserService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly injector = inject(Injector);
  private readonly mapper = inject(DisplayMapperService);
  private readonly navigation = inject(NavigationService);
  private readonly pageNetwork = inject(PageNetwork);
  private readonly proxy = inject(ZerlinBlockchainProxyService);
  private readonly toaster = inject(ToasterService);
  private readonly zerlin = inject(ZerlinService);

  private readonly networks = new Map<string | undefined, (value: string) => Promise<void>>([
    ['facebook', (name) => this.browser.openFacebook(name)],
    ['instagram', (name) => this.browser.openInstagram(name)],
    ['twitter', (name) => this.browser.openTwitter(name)],
    ['youtube', (channel) => this.browser.openYoutube(channel)],
  ]);
  private readonly brandId = inject(ActivatedRoute).snapshot.paramMap.get('brandId')!;
  private readonly path = pathOf(inject(Router).url);
  protected readonly retries = new Subject<void>();

  protected readonly reading = toSignal(
    this.retries.pipe(
      tap(() => this.proxy.forgetIdentities(this.brandId)),
      startWith(undefined),
      switchMap(() => this.read()),
      keepLastValue(),
    ),
    { requireSync: true },
  );
  protected readonly brand = computed(() => this.reading().value);
  private readonly logo = computed(() => this.brand()?.logo);
  /** The brand's name stands in until its logo has loaded. The same logo does not load again with a later identity. */
  protected readonly hasLogo = linkedSignal({ source: this.logo, computation: () => false });
  private readonly description = computed(() => this.brand()?.description);
  protected readonly seeMore = linkedSignal(() => (this.description()?.length ?? 0) > collapsedAbove);

  constructor() {
    addIcons({ arrowBack, linkOutline, logoFacebook, logoInstagram, logoTwitter, logoYoutube });
  }

  ionViewDidEnter(): void {
    this.eventLogger.logScreen('brand-page', { brandId: this.brandId });
  }

  protected onClickNavBack(): void {
    this.navigation.back();
  }

  protected toggleSeeMore(): void {
    this.seeMore.update((isCollapsed) => !isCollapsed);
  }

  protected iconOf({ type }: TypedValue): string {
    return this.networks.has(type) ? `logo-${type}` : 'link-outline';
  }

  protected openSocial({ type, value = '' }: TypedValue): void {
    const openAccount = this.networks.get(type);
    // A whole address can stand where the name of an account belongs.
    if (openAccount && !/^\s*https?:/i.test(value)) this.open(openAccount(value));
    else this.openLink(value);
  }

  protected openLink(url: string): void {
    this.open(openBrandLink(this.browser, url));
  }

  private open(opening: Promise<void>): void {
    void tellIfNotOpened(this.toaster, opening);
  }

  private read(): Observable<Reading<ShownBrand>> {
    const isOfBadges = this.brandId === this.badges.poapAddress;
    const $brand = isOfBadges
      ? this.identityOfBadges().pipe(map((identity) => this.present(identity)))
      : this.identityOfIssuer().pipe(map((identity) => this.presentIssuer(identity)));
    return readingOf($brand);
  }

  /** Fails for an identity of which nothing can be shown, since all of its members are missing or of the wrong type. */
  private present({ address, data = {} }: BrandIdentity): ShownBrand {
    const identity = { address, data: replaceLanguageIdentityContentWithFavUserLanguage(data, navigator.languages) };
    const display = this.mapper.brandDisplayMapper(identity, 0);
    const name = brandName(identity);
    const description = brandDescription(identity);
    const ownLogo = brandImageLogo(identity, ['brandLogoHeaderReversed']);
    const accounts = display.brandSocialmedia.filter(({ value }) => canOpen(value));
    const links = display.brandExternalContent
      .filter(({ type, url }) => brandLinkType(type).brandPage === 'list' && canOpen(url))
      .map((link) => ({ ...link, title: link.title || lineOf(link.url) }));
    if (![name, description, ownLogo, ...accounts, ...links].some(Boolean)) throw new Error('The identity is unusable');
    return {
      name,
      description,
      background: display.brandBackgroundPicture,
      logo: name ? ownLogo : display.brandLogoHeaderReversed, // a placeholder would hide the name
      accounts,
      links,
    };
  }

  private presentIssuer({ data, isApproved }: ChosenIdentity): ShownBrand {
    if (!data) throw new Error('The network of the identity did not answer');
    const brand = this.present({ address: this.brandId, data });
    if (isApproved) return brand;
    const { brandBackgroundPicture: background } = this.mapper.brandDisplayMapper();
    const description = withoutPictures(doubtfulProseOf(brand.description) ?? '');
    return {
      ...brand,
      description,
      background,
      logo: '',
      warning: isApproved === false ? 'notVerified' : 'notChecked',
    };
  }

  private identityOfIssuer(): Observable<ChosenIdentity> {
    return this.zerlin.$expectedAddress.pipe(
      switchMap(() => this.proxy.getIdentities(this.brandId)),
      switchMap((identities) => this.choose(identities)),
      switchMap((chosen) => (chosen.isApproved === undefined ? of(chosen).pipe(delay(answerTime)) : of(chosen))),
      tap(({ network }) => this.pageNetwork.set(network, this.path)),
    );
  }

  /** Emits again once the chain has answered. */
  private choose(identities: readonly IndexedIssuer[]): Observable<ChosenIdentity> {
    const chosen = computed(
      () => chooseIdentity(identities, (network) => this.approvals.isApproved(network, this.brandId)),
      { equal: (one, other) => one.network === other.network && one.isApproved === other.isApproved },
    );
    return toObservable(chosen, { injector: this.injector });
  }

  private identityOfBadges(): Observable<BrandIdentity> {
    const $failure = this.badges.$identityGivenUp.pipe(
      map((): never => {
        throw new Error('The identity of the badges could not be read');
      }),
    );
    return merge($failure, this.badges.getPoapIdentity());
  }
}
