import { DestroyRef, Injectable, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationStart, Router } from '@angular/router';
import { filter, firstValueFrom } from 'rxjs';
import { ChainType } from '../../../../config/chain-types';
import { UserService } from '../../../core/account/user.service';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { TabsService } from '../../../core/platform/tabs.service';
import { WhatPlatformService } from '../../../core/platform/what-platform.service';
import { OwnedCertificatesService } from '../../certificates/owned/owned-certificates.service';
import { PassportService } from '../passport.service';

/** Shows the tour of the passport once, to a newcomer who opens a link to claim a certificate. */
@Injectable()
export class ClaimTourService {
  private readonly certificates = inject(OwnedCertificatesService);
  private readonly passport = inject(PassportService);
  private readonly tabs = inject(TabsService);
  private readonly user = inject(UserService);
  private readonly whatPlatform = inject(WhatPlatformService);
  private readonly zerlin = inject(ZerlinService);

  /** How many certificates the wallet has, if the tour may be due. */
  private readonly owned = signal<number | undefined>(undefined);
  private readonly isClosed = signal(false);

  /** The tour calls the passport a proof of authenticity, so it is shown only for an authentic certificate. */
  readonly showOnBoarding = computed(
    () =>
      this.owned() !== undefined &&
      this.owned()! <= 1 &&
      !this.isClosed() &&
      !!this.passport.certificateDisplay()?.isCertificateValid,
  );

  readonly hasNoCertificate = computed(() => this.owned() === 0);

  private hidesTabs = false;

  constructor() {
    // Closed before the next page opens, which may hide the tab bar itself.
    inject(Router)
      .events.pipe(
        filter((event) => event instanceof NavigationStart),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.closeOnBoarding());
    inject(DestroyRef).onDestroy(() => this.closeOnBoarding());
    this.onBoardingCheck().catch((error: unknown) => console.warn('The tour is left for the next claim', error));
  }

  /** Also keeps a tour that is not shown yet from opening. */
  closeOnBoarding(): void {
    this.isClosed.set(true);
    if (this.hidesTabs) this.tabs.setHidden(false);
    this.hidesTabs = false;
  }

  /** For the layout that shows the tour. It is not shown again. */
  displayOnBoarding({ hidesTabs }: { hidesTabs: boolean }): void {
    this.hidesTabs = hidesTabs;
    if (hidesTabs) this.tabs.setHidden(true);
    this.user.setOnBoardingStatus();
  }

  private async onBoardingCheck(): Promise<void> {
    if (this.passport.target?.method !== 'requestOwnership' || this.whatPlatform.isPWA()) return;
    if (await firstValueFrom(this.user.hasOnboarded())) return;
    const address = await this.zerlin.waitForAddress();
    const owned = await Promise.all(
      Object.values(ChainType).map((type) => this.certificates.getCertificates(type, address)),
    );
    this.owned.set(owned.flat().length);
  }
}
