import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { ChainType } from '../../../config/chain-types';
import { UserService } from '../account/user.service';

/** A bar below a list that shows the certificates of the test networks: it says so, and leads back to the real ones. */
@Component({
  selector: 'app-test-mode-notice',
  imports: [IonButton, TranslatePipe],
  template: `
    <p>{{ 'BrandList.testMode' | translate }}</p>
    <ion-button fill="clear" (click)="leave()">{{ 'BrandList.leaveTestMode' | translate }}</ion-button>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: flex-end;
      margin-top: auto; /* also while the list above it is still being loaded */
      padding: 4px calc(4px + var(--ion-safe-area-right, 0px)) 4px calc(16px + var(--ion-safe-area-left, 0px));
      background: var(--color-tint);
      color: var(--color-ink);
    }

    p {
      flex: 1 1 9rem;
      margin: 8px 0;
    }

    p,
    ion-button {
      font-size: min(0.875rem, 6vw);
    }
  `,
})
export class TestModeNoticeComponent {
  private readonly user = inject(UserService);

  protected leave(): void {
    this.user.$chainType.set(ChainType.mainnet);
  }
}
