import { Component, inject, output, signal, type OnDestroy } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { combineLatest, firstValueFrom, from, map, type Subscription } from 'rxjs';
import { keystoreTimeout } from '../../../core/account/secret-store';
import { UserService } from '../../../core/account/user.service';
import { EnterWordsComponent } from '../enter-words/enter-words.component';
import { NoPicturesComponent } from '../no-pictures.component';

/** Asks for the recovery phrase of the stored wallet, which only its owner knows. Nothing is changed by it. */
@Component({
  selector: 'app-phrase-question',
  imports: [EnterWordsComponent, IonButton, NoPicturesComponent, TranslatePipe],
  template: `
    <app-no-pictures>
      <app-enter-words (phraseChange)="check($event)" />
    </app-no-pictures>
    @if (notice(); as notice) {
      <p role="alert" [class.late]="notice === 'Loader.loading'">{{ notice | translate }}</p>
      @if (notice === 'Pin.notReadable') {
        <ion-button fill="outline" (click)="check(phrase)">{{ 'Generic.tryAgain' | translate }}</ion-button>
      }
    }
    @if (cloud(); as type) {
      <p class="way-out">{{ 'Pin.restoreFrom.' + type | translate }}</p>
    }
  `,
  styleUrl: './phrase-question.component.scss',
})
export class PhraseQuestionComponent implements OnDestroy {
  /** Emits once the right phrase has been entered. */
  readonly answered = output();

  private readonly user = inject(UserService);

  /** The cloud in which the last check has found a backup of this wallet. */
  protected readonly cloud = toSignal(
    combineLatest([this.user.getBackups(), this.user.rememberedWallet()]).pipe(
      map(([records, wallet]) => {
        const backups = records.filter(({ address, isBackedUp }) => isBackedUp && address === wallet);
        return backups.find(({ type }) => type === 'icloud' || type === 'google')?.type;
      }),
    ),
  );
  protected phrase: string | undefined;
  /** What came of the entered phrase: a translation key. */
  protected readonly notice = signal<string | undefined>(undefined);
  private checking?: Subscription;

  ngOnDestroy(): void {
    this.check(undefined);
  }

  protected check(phrase: string | undefined): void {
    this.checking?.unsubscribe();
    this.phrase = phrase;
    this.notice.set(phrase && 'Loader.loading');
    if (!phrase) return;
    const answer = from(withTimeout(keystoreTimeout, firstValueFrom(this.user.isMnemonicStored(phrase))));
    this.checking = answer.subscribe({
      next: (isStored) => (isStored ? this.answered.emit() : this.notice.set('Pin.otherWords')),
      error: () => this.notice.set('Pin.notReadable'),
    });
  }
}
