import { Component, ElementRef, afterNextRender, computed, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { focusUnlessTaken } from '../../../core/ui/focus-unless-taken';
import { BadgePassportService } from '../poap-detail/badge-passport.service';
import { ClaimBadgeService } from '../poap-detail/claim-badge.service';
import { ClaimSheets } from './claim-sheets.service';
import { badgeFooter } from './passport-footer';
import { ProductDetailNewComponent } from './product-detail-new.component';
import { ShownBadge } from './shown-badge';
import { ShownProduct } from './shown-product';
import { PassportSheets } from './sheets/passport-sheets.service';

/** The page of an attendance badge in the redesigned look, over the services of the page. */
@Component({
  selector: 'app-badge-passport',
  styles: ':host { display: contents; }',
  imports: [ProductDetailNewComponent],
  providers: [ClaimSheets, PassportSheets, { provide: ShownProduct, useClass: ShownBadge }],
  template: ` <app-product-detail-new [footer]="footer()" [isClaiming]="claims.isClaiming()" (claim)="onClaim()" /> `,
})
export class BadgePassportComponent {
  private readonly claimSheets = inject(ClaimSheets);
  private readonly passport = inject(BadgePassportService);
  private readonly translate = inject(TranslateService);

  protected readonly claims = inject(ClaimBadgeService);
  protected readonly footer = computed(() =>
    badgeFooter({
      isOwner: this.passport.isOwner(),
      isClaimable: this.passport.isClaimable(),
      linkUse: this.passport.linkUse(),
      translate: (key) => this.translate.instant(key) as string,
    }),
  );

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => focusUnlessTaken(host.querySelector('h1')!));
  }

  protected onClaim(): Promise<void> {
    this.claimSheets.preloadCongratulation();
    return this.claims.claim(
      () => this.claimSheets.openClaimCongratsModal('Badges.claimed'),
      (work) => work(), // the slider shows the progress
    );
  }
}
