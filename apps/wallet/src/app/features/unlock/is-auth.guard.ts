import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { Interruptions } from '@zerlinprivate/wallet-shared-components/frame';
import { firstValueFrom, type Observable } from 'rxjs';
import { keystoreTimeout } from '../../core/account/secret-store';
import { UserService } from '../../core/account/user.service';
import { singleFlight } from '../../core/helpers/single-flight';
import { rememberPage } from '../../core/platform/app-urls';
import { NavigationService } from '../../core/platform/navigation.service';
import { Dialogs, type DialogOptions } from '../../core/ui/dialogs';
import type { AuthAnswer, AuthPage } from './pin/auth.page';
import { SessionService } from './session.service';

export interface PinRequest {
  /** What the PIN is for, as a text or its key. Whoever enters it must know. */
  purpose?: string;
  /** Closes the PIN page when it emits. */
  closeOn?: Observable<unknown>;
}

/** The oldest PIN for a dialog that takes its time, in ms. The dialog closes once the PIN is five minutes old. */
const FRESH_PIN = 2 * 60 * 1000;

/** For what lets a website, a room or somebody else see that a product is the user's. */
export const toProveOwnership: PinRequest = { purpose: 'TransferCertificate.shareOwnership' };

/**
 * Asks for the PIN before protected pages and actions, unless the session is unlocked. What the user is asked to agree
 * to goes through `OwnerConsent`.
 */
@Injectable({ providedIn: 'root' })
export class IsAuthGuard {
  private readonly dialogs = inject(Dialogs);
  private readonly interruptions = inject(Interruptions);
  private readonly navigation = inject(NavigationService);
  private readonly router = inject(Router);
  private readonly session = inject(SessionService);
  private readonly user = inject(UserService);
  private pinCodeModal?: Promise<AuthAnswer | undefined>;

  /**
   * Waits for the PIN page that is open, whoever opened it: the router lets only the last navigation go on after it. A
   * step back to a locked page asks for no PIN, but goes on to the page before.
   */
  async canActivate(): Promise<boolean> {
    if (!this.session.isAuth && this.navigation.isStepBack()) return this.navigation.skipPage();
    do await (this.pinCodeModal ?? this.isAuth());
    while (this.pinCodeModal); // a change of the PIN opens two, one after the other
    return this.session.isAuth;
  }

  /**
   * Asks for the PIN before an action that needs one: without a PIN, the user chooses one first. Resolves false at once
   * while another caller's PIN page is open. Also false if a link has opened another page behind the PIN page: what was
   * tapped must not come on top of that. With `takesTime` it asks anew for a PIN that is too old for a long dialog.
   */
  async isAuth({ purpose, takesTime }: { purpose?: string; takesTime?: boolean } = {}): Promise<boolean> {
    const isUnlocked = (): boolean =>
      this.session.isAuth && !(takesTime && Date.now() - this.session.unlockedAt > FRESH_PIN);
    if (isUnlocked()) return true;
    if (this.pinCodeModal) return false;
    const isStillHere = rememberPage(this.router);
    await this.presentModalAndWaitAuth({ inputs: { purpose } });
    return isUnlocked() && isStillHere();
  }

  /** Asks for the PIN also while the session is unlocked, and takes no face or finger for it. Calls share a PIN page. */
  readonly typePin = singleFlight(async (purpose: string): Promise<boolean> => {
    await this.pinPageClosed();
    let answer: AuthAnswer | undefined;
    do answer = await this.presentModalAndWaitAuth({ inputs: { purpose, mustType: true } });
    while (answer === 'chosen'); // whoever had to choose one has not read what it is for
    return answer === 'unlocked';
  });

  /** False for a wallet without a PIN. */
  async isLocked(): Promise<boolean> {
    if (this.session.isAuth) return false;
    const answer = withTimeout(keystoreTimeout, firstValueFrom(this.user.hasPinCode));
    return answer.catch(() => true); // the PIN page tells of a failure
  }

  /**
   * Asks for the PIN before an action that a wallet without a PIN may do, too. Waits for another caller's PIN page, and
   * asks again if that was closed. False once its own PIN page is closed, undefined if that gives up by itself.
   */
  async unlock({ purpose, closeOn }: PinRequest = {}): Promise<boolean | undefined> {
    do {
      await this.pinPageClosed();
      if (!(await this.isLocked())) return true;
    } while (this.pinCodeModal);
    const answer = await this.presentModalAndWaitAuth({ inputs: { purpose }, closeOn });
    return this.session.isAuth || (answer === 'abandoned' ? undefined : false);
  }

  get isPinPageOpen(): boolean {
    return !!this.pinCodeModal;
  }

  /** Resolves when no PIN page is open. Await it before any question: whoever enters the PIN thinks only of that. */
  async pinPageClosed(): Promise<void> {
    while (this.pinCodeModal) await this.pinCodeModal;
  }

  /** Lets the user choose a PIN if the wallet has none. An existing one is not asked for. False if they choose none. */
  async choosePinIfNone(): Promise<boolean> {
    return (await this.isLocked()) || this.isAuth();
  }

  /** Opens the PIN page, also while the session is unlocked. */
  presentModalAndWaitAuth(options?: DialogOptions<AuthPage>): Promise<AuthAnswer | undefined> {
    this.pinCodeModal = this.interruptions.holdDuring(() =>
      import('./pin/auth.page')
        .then(({ AuthPage }) =>
          this.dialogs.modal(AuthPage, { cssClass: 'modal--full_screen', staysOpen: true, ...options }),
        )
        .then((answer) => {
          // The session's fixed clock may have locked while the PIN page was closing.
          const hasEnteredPin = answer === 'unlocked' || answer === 'chosen';
          if (hasEnteredPin && !this.session.mayBeInOtherHands) this.session.isAuth = true;
          return answer;
        })
        .finally(() => (this.pinCodeModal = undefined)),
    );
    return this.pinCodeModal;
  }
}
