import { AsyncPipe } from '@angular/common';
import { Component, Injector, computed, effect, inject, input, output, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import { isOwnerOnChain } from '@zerlin/zerlinjs/owner';
import { isUnconfirmed } from '@zerlin/zerlinjs/unreachable';
import { AddressFormComponent } from '@zerlinprivate/wallet-shared-components/address-form';
import { untilConfirmed } from '@zerlinprivate/wallet-shared-components/confirmation';
import { LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { CallToActionComponent, QrCodeComponent, loadQrCodes } from '@zerlinprivate/wallet-shared-components/passport';
import { ImageProxyPipe } from '@zerlinprivate/wallet-shared-components/tiles';
import { chains } from '../../../../config/chain-types';
import { holdBack, ignoreBack } from '../../../core/helpers/hold-back';
import { keepPage } from '../../../core/helpers/keep-page';
import { singleFlight } from '../../../core/helpers/single-flight';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { messageOfFailure } from '../../../core/platform/failures';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { isMissingPart } from '../../../core/reporting/missing-part';
import { IfNotWhitelabelDirective } from '../../../core/ui/if-not-whitelabel.directive';
import { authRedirectOf } from '../../certificates/promised/claim-detour';
import { throwUnlessDone } from '../../certificates/sending/throw-unless-done';
import { AppRedirectService } from '../../incoming-links/web-edition/app-redirect.service';
import { ClaimWarning, warnIfUnclear, warnOfLoss } from '../claim/claim-warning';
import { PassportDetailsService } from '../passport-details.service';
import { PassportService } from '../passport.service';
import type { DownloadInitiator } from './app-download.service';
import type { LandingClaimService, NftClaimParams } from './landing-claim.service';
import { wideScreen } from './wide-screen';

/**
 * In the web edition, the way from the passport to the app: on a wide screen a panel with the page's QR code, on a
 * narrow one a footer. On some networks a visitor can also claim the certificate for a wallet that they have elsewhere.
 */
@Component({
  selector: 'app-landing-detail',
  imports: [
    AddressFormComponent,
    AsyncPipe,
    CallToActionComponent,
    IfNotWhitelabelDirective,
    ImageProxyPipe,
    IonButton,
    QrCodeComponent,
    TranslatePipe,
  ],
  templateUrl: './landing-detail.component.html',
  styleUrl: './landing-detail.component.scss',
})
export class LandingDetailComponent {
  readonly brandLogoUrl = input<string>();
  readonly certificate = input.required<CertificateSummary>();
  /** Hides the footer, while the layout shows a picture or film on the full screen. */
  readonly isFullscreen = input(false);
  /** Shows the footer. A layout with a button of its own does without it. */
  readonly displayDownloadButton = input(false);
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix -- the name that the layouts bind
  readonly onDownloadAppClick = output<DownloadInitiator>();

  private readonly details = inject(PassportDetailsService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly injector = inject(Injector);
  private readonly loader = inject(LoaderService);
  private readonly passport = inject(PassportService);
  private readonly target = this.passport.target!;
  private readonly toaster = inject(ToasterService);
  private readonly isFlipOn = toSignal(inject(FeatureFlipService).$isFeatureFlipOnce('landingClaimWithAddress'));

  protected readonly isWeb = inject(WhatPlatformService).isPWA();
  protected readonly isWide = wideScreen();
  protected readonly pageUrl = withSkipFlag(inject(AppRedirectService).address);
  protected readonly hasNoLogo = signal(false);
  protected readonly hasNoCode = signal(false);
  /** The address in the claim form. The panel and the footer share it. */
  protected readonly publicKey = signal('');
  /** The footer shows the claim form in place of its buttons. */
  protected readonly isFormOpen = signal(false);
  /** False for a link that only proves the ownership, and for a certificate that somebody has claimed. */
  protected readonly canClaim = computed(
    () =>
      this.target.method !== 'proof' &&
      (!!this.certificate().isRequestable || authRedirectOf(this.certificate()) !== undefined),
  );
  protected readonly allowClaimWithAddress = computed(
    () => this.canClaim() && this.isFlipOn() && chains[this.target.network].relaysClaims,
  );

  constructor() {
    effect((onCleanup) => {
      if (this.isFormOpen() && !this.isWide()) onCleanup(holdBack(() => this.isFormOpen.set(false)));
    });
  }

  /** Tries again to show the QR code. The first failure was silent, but this one tells that a part is missing. */
  protected async retryCode(): Promise<void> {
    await this.loader.load(loadQrCodes);
    this.hasNoCode.set(false);
  }

  protected readonly onClaimSubmit = singleFlight(async (): Promise<void> => {
    try {
      const claiming = () => ignoreBack(() => this.claimFor(this.publicKey()));
      await this.loader.during(claiming, { fromBlockchain: true });
      this.publicKey.set('');
      this.toaster.show({ message: 'CertificateInfos.claimCongrat.congratulation', duration: 4000 });
    } catch (error) {
      if (isMissingPart(error)) throw error;
      console.warn('Not claimed', error);
      const failure = isUnconfirmed(error) ? 'CertificateInfos.claimUnconfirmed' : messageOfFailure(error);
      const message = error instanceof ClaimWarning ? error.message : failure;
      this.toaster.alert({ message });
    }
  });

  /** After a timeout another try waits for the claim that is under way, even for another address, and sends no second. */
  private readonly relay = singleFlight(
    (claims: LandingClaimService, address: string, claim: NftClaimParams | null): Promise<string> =>
      keepPage(async () => {
        try {
          const isClaimed = await claims.relayedClaim(this.target.network, address, claim);
          if (!isClaimed) throw new Error('The chain has refused the claim');
        } catch (error) {
          await throwUnlessDone(error, () =>
            this.passport.withWallet((wallet, { certificateId }) => isOwnerOnChain(wallet, certificateId, address)),
          );
        }
        return address;
      }),
  );

  private async claimFor(address: string): Promise<void> {
    const { certificateId, passphrase = '', network } = this.target;
    const lossNotice = this.details.newLossNotice();
    const { LandingClaimService } = await this.loader.load(() => import('./landing-claim.service'));
    const claims = this.injector.get(LandingClaimService);
    const ownClaim = { tokenId: Number(certificateId), passphrase };
    await warnIfUnclear(this.passport);
    const claim = await claims.retrieveClaimParamsBehindNft(address, this.passport.certificate()!, ownClaim);
    await warnOfLoss(lossNotice);

    const log = (outcome: 'success' | 'error'): void =>
      this.eventLogger.logEvent(`landing_claim_with_address_${outcome}`, {
        certificateId: ownClaim.tokenId,
        addressType: 'publicKey',
        addressValue: address,
        issuerAddress: this.certificate().issuer?.identity.address ?? null,
        network,
      });
    try {
      const newOwner = await untilConfirmed(this.relay(claims, address, claim));
      if (!isSameAddress(newOwner, address)) throw new Error('The claim was for another address');
      log('success');
    } catch (error) {
      log('error');
      throw error;
    }
  }
}

/** On a phone, a page address with the parameter `s` leads on to the app. */
function withSkipFlag(address: string): string {
  const url = new URL(address);
  url.searchParams.set('s', '');
  return url.href;
}
