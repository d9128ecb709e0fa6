import { Component, input, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { reconnections } from '../native/app-resume';

/** Says that a page's content could not be read, and offers another try. It tries by itself once the phone is online. */
@Component({
  selector: 'app-read-failed',
  imports: [IonButton, TranslatePipe],
  template: `
    @if (hasOlderList()) {
      <section class="notice">
        <p role="alert">{{ notice() | translate }}</p>
        <ion-button fill="clear" (click)="retry.emit()">{{ 'Generic.tryAgain' | translate }}</ion-button>
      </section>
    } @else {
      <section class="state">
        <img src="assets/imgs/unreachable.svg" alt="" width="200" height="200" />
        <div role="alert">
          <h2>{{ heading() | translate }}</h2>
          <p>{{ hint() | translate }}</p>
        </div>
        <ion-button expand="block" (click)="retry.emit()">{{ 'Generic.tryAgain' | translate }}</ion-button>
      </section>
    }
  `,
  styleUrl: './read-failed.component.scss',
})
export class ReadFailedComponent {
  /** The page still shows something, such as an earlier reading, so a notice above it is enough. */
  readonly hasOlderList = input(false);
  /** Translation keys. */
  readonly notice = input('BrandList.notRefreshed');
  readonly heading = input('BrandList.notRead');
  readonly hint = input('Generic.checkConnection');
  readonly retry = output();

  constructor() {
    reconnections()
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.retry.emit());
  }
}
