import { Component, ElementRef, afterNextRender, computed, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { focusUnlessTaken } from '../../../core/ui/focus-unless-taken';
import { ClaimSheets } from '../redesign/claim-sheets.service';
import { badgeFooter } from '../redesign/passport-footer';
import { ProductDetailNewComponent } from '../redesign/product-detail-new.component';
import { ShownBadge } from '../redesign/shown-badge';
import { ShownProduct } from '../redesign/shown-product';
import { PassportSheets } from '../redesign/sheets/passport-sheets.service';
import { BadgePassportService } from './badge-passport.service';
import { ClaimBadgeService } from './claim-badge.service';

/** The redesigned look of an attendance badge. */
@Component({
  selector: 'app-poap-detail-new',
  styles: ':host { display: contents; }',
  imports: [ProductDetailNewComponent],
  providers: [ClaimSheets, PassportSheets, { provide: ShownProduct, useClass: ShownBadge }],
  template: ` <app-product-detail-new [footer]="footer()" [isClaiming]="claims.isClaiming()" (claim)="onClaim()" /> `,
})
export class PoapDetailNewComponent {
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
