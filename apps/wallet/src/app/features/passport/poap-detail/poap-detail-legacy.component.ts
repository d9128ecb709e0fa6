import { Component, inject, output } from '@angular/core';
import type { ExternalContent } from '@zerlinprivate/wallet-shared-components/display';
import { ProductViewComponent } from '@zerlinprivate/wallet-shared-components/product-view';
import { BadgePassportService } from './badge-passport.service';

/** The current look of an attendance badge: the passport of a product, less what a badge does not have. */
@Component({
  selector: 'app-poap-detail-legacy',
  imports: [ProductViewComponent],
  styles: ':host { display: contents; }',
  template: `
    <app-product-view
      [certificateDisplay]="passport.display()"
      [identity]="passport.identity()"
      [displayViewCert]="false"
      [isRequestableButton]="passport.isClaimable()"
      [requestableFooter]="passport.isOwner() || !!passport.linkUse()"
      [isClaimUnconfirmed]="passport.linkUse() === 'unconfirmed'"
      (onSwipeClick)="claim.emit()"
      (onBrandClick)="openBrand.emit()"
      (onLinkClick)="openLink.emit($event)"
      (onClickHistory)="openHistory.emit()"
    />
  `,
})
export class PoapDetailLegacyComponent {
  readonly claim = output();
  readonly openBrand = output();
  readonly openLink = output<ExternalContent>();
  readonly openHistory = output();

  protected readonly passport = inject(BadgePassportService);
}
