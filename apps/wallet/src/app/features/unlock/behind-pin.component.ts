import { Component, ElementRef, effect, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { IsAuthGuard } from './is-auth.guard';
import { NoPicturesComponent } from './no-pictures.component';
import { SessionService } from './session.service';

/**
 * Wraps a recovery phrase on a page. When the app returns from the background with a locked session, it takes its
 * content out of the DOM until the PIN is given. The lock alone does not: the user may be writing the words down.
 */
@Component({
  selector: 'app-behind-pin',
  imports: [IonButton, NoPicturesComponent, TranslatePipe],
  template: `
    <app-no-pictures>
      @if (isHidden()) {
        <div class="notice">
          <p>{{ 'Pin.wordsHidden' | translate }}</p>
          <ion-button fill="outline" (click)="askForPin()">{{ 'usePinCode' | translate }}</ion-button>
        </div>
      } @else {
        <ng-content />
      }
    </app-no-pictures>
  `,
  styles: `
    :host {
      display: contents;
    }

    .notice {
      padding: 25vh 24px 24px;
      text-align: center;
    }
  `,
})
export class BehindPinComponent {
  private readonly guard = inject(IsAuthGuard);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly isHidden = signal(false);

  constructor() {
    const session = inject(SessionService);
    session.$resumedLocked.pipe(takeUntilDestroyed()).subscribe(() => {
      this.isHidden.set(true);
      if (!this.element.closest('.ion-page-hidden')) this.askForPin(); // Ionic keeps left pages in the DOM
    });
    effect(() => {
      if (session.isAuth) this.isHidden.set(false);
    });
  }

  protected askForPin(): void {
    void this.guard.isAuth();
  }
}
