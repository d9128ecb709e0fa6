import { Component, DOCUMENT, ElementRef, computed, inject, input, signal, type OnDestroy } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { Gesture, ViewWillEnter, ViewWillLeave } from '@ionic/angular';
import { GestureController } from '@ionic/angular/gesture-controller';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { DialogRef, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { addIcons } from 'ionicons';
import { arrowBack, close } from 'ionicons/icons';
import { Subscription, firstValueFrom, from, take, timer, type ObservableInput } from 'rxjs';
import { keystoreTimeout } from '../../../core/account/secret-store';
import { UnreadableStoreError } from '../../../core/account/store-errors';
import { UserService } from '../../../core/account/user.service';
import { singleFlight } from '../../../core/helpers/single-flight';
import { AppResume } from '../../../core/native/app-resume';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { addPullDownGesture } from '../../../core/ui/pull-down';
import { setLoaderHidden } from '../../../core/ui/set-loader-hidden';
import { BiometricService } from '../biometric.service';
import { LostWalletService } from '../lost-wallet.service';
import { LOCK_INTERVAL, SessionService } from '../session.service';
import { PhraseQuestionComponent } from './phrase-question.component';

const PIN_LENGTH = 4;
/** After so many wrong PINs the user may have forgotten it. */
const MANY_WRONG_PINS = 5;
/** Long enough to see the last digit before the slots are emptied. */
const PAUSE = 350;

/**
 * Whether the user has proved to be the owner, or has set a PIN. The page is abandoned if the app was away for long.
 * Undefined if the user closes it.
 */
export type AuthAnswer = 'unlocked' | 'chosen' | 'abandoned';

/**
 * Asks for the PIN or biometrics, or lets the user choose a PIN. It closes itself with its answer. The user cancels by
 * swiping down or going back. A PIN that is forgotten or lost can be replaced by an owner who enters the wallet's
 * recovery phrase.
 */
@Component({
  selector: 'app-auth',
  imports: [
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    PhraseQuestionComponent,
    TranslatePipe,
  ],
  templateUrl: './auth.page.html',
  styleUrl: './auth.page.scss',
  host: { '(window:popstate)': 'leave()' },
})
export class AuthPage implements ViewWillEnter, ViewWillLeave, OnDestroy {
  /** Lets the user replace an existing PIN. */
  readonly changePinCode = input(false);
  /** Takes no face or finger for the PIN. */
  readonly mustType = input(false);
  /** What the PIN is asked for, as a text or its key. */
  readonly purpose = input<string>();

  readonly dialog = new DialogRef<AuthAnswer>();

  private readonly user = inject(UserService);
  private readonly lostWallet = inject(LostWalletService);
  private readonly session = inject(SessionService);
  private readonly biometrics = inject(BiometricService);
  private readonly toaster = inject(ToasterService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly gestures = inject(GestureController);
  private readonly document = inject(DOCUMENT);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);

  protected readonly pad = [['1', '2', '3'], ['4', '5', '6'], ['7', '8', '9'], ['0']];
  protected readonly step = signal<'loading' | 'unreadable' | 'unlock' | 'words' | 'choose' | 'confirm'>('loading');
  /** The keystore answers, but without the PIN that it should hold. */
  protected readonly isLost = signal(false);
  protected readonly mayHaveForgotten = computed(
    () => this.step() === 'unlock' && this.session.wrongPins() >= MANY_WRONG_PINS,
  );
  protected readonly isSaving = signal(false);
  protected readonly displayErrorMsg = signal(false);
  protected readonly displayedPinCode = signal('');

  /** Each slot shows a dot, and the last digit itself. */
  protected readonly displayedPadPinCode = computed(() => {
    const digits = this.displayedPinCode().slice(0, PIN_LENGTH);
    return Array.from({ length: PIN_LENGTH }, (_, slot) => (slot < digits.length - 1 ? '●' : (digits[slot] ?? '')));
  });

  private readonly hasGivenPhrase = signal(false);
  private readonly chooseText = computed(() =>
    this.changePinCode() || this.hasGivenPhrase() ? 'Pin.changePinCode' : 'Pin.createPinCode',
  );
  protected readonly text = computed(() => {
    switch (this.step()) {
      case 'loading':
        return undefined;
      case 'unreadable':
        return this.isLost() ? 'Pin.pinNotReadable' : 'Pin.notReadable';
      case 'unlock':
        return this.purpose() ?? 'Pin.pinCode';
      case 'words':
        return 'Pin.enterWords';
      case 'choose':
        return this.chooseText();
      case 'confirm':
        return 'Pin.confirm_pin';
    }
  });
  /** Invisible copies of this step's texts reserve their height, so that the keypad never moves. */
  protected readonly texts = computed(() =>
    this.step() === 'choose' || this.step() === 'confirm' ? [this.chooseText(), 'Pin.confirm_pin'] : [],
  );

  protected readonly hasCloseButton = computed(() => this.changePinCode() || this.step() === 'unreadable');

  private readonly readPin = (): Promise<boolean> => firstValueFrom(this.user.hasPinCode);
  private pinCode = '';
  private confirmedPinCode = '';
  private pausedAt = Date.now();
  /** The pending reads and timers, cancelled when the page is left. */
  private waiting = new Subscription();
  private pullDown?: Gesture;

  constructor() {
    addIcons({ arrowBack, close });
    const app = inject(AppResume);
    app.$pause.pipe(takeUntilDestroyed()).subscribe(() => (this.pausedAt = Date.now()));
    app.$resume.pipe(takeUntilDestroyed()).subscribe(() => this.resume());
  }

  ionViewWillEnter(): void {
    this.eventLogger.logScreen('auth');
    this.stop();
    setLoaderHidden(true);
    this.pullDown = addPullDownGesture(this.gestures, this.element.nativeElement, {
      leave: () => this.leave(),
      canStart: () => !isScrolled(this.element.nativeElement),
    });
    this.start();
  }

  ionViewWillLeave(): void {
    this.stop();
  }

  ngOnDestroy(): void {
    this.stop();
  }

  protected start(): void {
    this.cancel();
    this.step.set('loading');
    this.hasGivenPhrase.set(false);
    this.clear();
    this.wait(withTimeout(keystoreTimeout, this.readPin()), (hasPinCode) => {
      if (!hasPinCode || this.changePinCode()) {
        this.step.set('choose');
        return;
      }
      // Enable the keypad at once: the biometric prompt may never answer.
      this.step.set('unlock');
      if (this.mustType()) return;
      this.wait(this.biometrics.showAuth(), (recognised) => {
        if (recognised) this.succeed('unlocked');
      });
    });
  }

  protected askForPhrase(): void {
    this.cancel();
    this.clear();
    this.step.set('words');
  }

  /** For an owner who has entered the wallet's phrase. */
  protected replacePin(): void {
    this.hasGivenPhrase.set(true);
    this.step.set('choose');
  }

  protected press(digit: string): void {
    this.displayErrorMsg.set(false);
    this.displayedPinCode.update((digits) => digits + digit);
    if (this.step() === 'unlock') this.unlock();
    else this.record(digit);
  }

  /** For an owner without the phrase: a new PIN for the same wallet would open it to anybody. */
  protected readonly startNewWallet = singleFlight(async () => {
    const outcome = await this.lostWallet.giveUpWallet(this.readPin);
    // Restart the app, whose services still hold the old wallet.
    if (outcome === 'removed') this.document.location.replace(this.document.baseURI);
    if (outcome === 'retry') this.start();
  });

  /** Does nothing while the new PIN is being saved: whoever left then would think that the old one still holds. */
  protected leave(): void {
    if (!this.isSaving()) this.close();
  }

  private close(answer?: AuthAnswer): void {
    this.stop();
    void this.dialog.close(answer);
  }

  private unlock(): void {
    const digits = this.displayedPinCode();
    if (digits.length !== PIN_LENGTH) return;
    this.wait(withTimeout(keystoreTimeout, firstValueFrom(this.user.isPinCodeValid(digits))), (valid) => {
      if (valid) return this.succeed('unlocked');
      this.session.wrongPins.update((count) => count + 1);
      this.refuse();
    });
  }

  private record(digit: string): void {
    if (this.pinCode.length < PIN_LENGTH) {
      this.pinCode += digit;
      if (this.pinCode.length < PIN_LENGTH) return;
      this.step.set('confirm');
      this.wait(timer(PAUSE), () => this.displayedPinCode.set(''));
      return;
    }
    // Compare the recorded entries, not the slots: digits typed during the pause count, though the slots get cleared.
    this.confirmedPinCode += digit;
    if (this.confirmedPinCode.length !== PIN_LENGTH) return;
    if (this.confirmedPinCode === this.pinCode) {
      this.storeUnlessSet(this.pinCode);
    } else {
      this.displayErrorMsg.set(true);
      this.refuse();
    }
  }

  /** Checks for a PIN again first: another tab may have set one, or the keystore may have hidden it earlier. */
  private storeUnlessSet(pinCode: string): void {
    this.isSaving.set(true);
    if (this.hasGivenPhrase()) return this.store(pinCode);
    this.wait(withTimeout(keystoreTimeout, this.readPin()), (hasPinCode) => {
      if (hasPinCode && !this.changePinCode()) this.start();
      else this.store(pinCode);
    });
  }

  /** Has no timeout of its own: the store finds out what came of a late write. */
  private store(pinCode: string): void {
    const storing = this.dialog.during(() => firstValueFrom(this.user.setPinCode(pinCode, this.hasGivenPhrase())));
    this.waiting.add(
      from(storing).subscribe({
        next: () => this.succeed('chosen'),
        error: () => {
          this.startOver();
          this.tell('Pin.notSaved', 4000);
        },
      }),
    );
  }

  private refuse(): void {
    this.wait(timer(PAUSE), () => {
      this.startOver();
      this.tell('Pin.wrong_pin', 2000);
    });
  }

  /** Shows a toast at the top, where it does not cover the keypad of an upright phone. */
  private tell(message: string, duration: number): void {
    this.toaster.show({ message, duration, position: 'top' });
  }

  private startOver(): void {
    this.clear();
    if (this.step() === 'confirm') this.step.set('choose');
  }

  private clear(): void {
    this.displayedPinCode.set('');
    this.pinCode = '';
    this.confirmedPinCode = '';
    this.isSaving.set(false);
  }

  /** An owner who picks up the phone must not confirm with the PIN what somebody else has begun, nor the other way round. */
  private resume(): void {
    const pause = Date.now() - this.pausedAt; // negative if somebody has set the clock back
    const mayBeSomebodyElse = pause < 0 || pause >= LOCK_INTERVAL;
    const isOwnerOnly = ['unlock', 'words'].includes(this.step()) || this.hasGivenPhrase();
    if (isOwnerOnly && mayBeSomebodyElse) this.close('abandoned');
  }

  /** The phone may only hide the PIN for a while, as a locked iPhone does. */
  private startOnceReadable(): void {
    this.cancel();
    this.waiting.add(this.lostWallet.whenReadable(this.readPin).subscribe(() => this.start()));
  }

  private succeed(answer: AuthAnswer): void {
    this.session.isAuth = true;
    this.close(answer);
  }

  /** Subscribes to one value. The subscription ends when the page is left. */
  private wait<T>(answer: ObservableInput<T>, then: (value: T) => void): void {
    const error = (error: unknown): void => {
      this.isLost.set(error instanceof UnreadableStoreError);
      this.step.set('unreadable');
      this.startOnceReadable();
    };
    this.waiting.add(from(answer).pipe(take(1)).subscribe({ next: then, error }));
  }

  private cancel(): void {
    this.waiting.unsubscribe();
    this.waiting = new Subscription();
  }

  private stop(): void {
    this.pullDown?.destroy();
    this.cancel();
    setLoaderHidden(false);
  }
}

function isScrolled(page: HTMLElement): boolean {
  const content = page.querySelector('ion-content')!;
  return content.firstElementChild!.getBoundingClientRect().top < content.getBoundingClientRect().top;
}
