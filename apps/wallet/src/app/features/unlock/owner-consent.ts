import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { NEVER, ReplaySubject, defer, merge, take, timer, type Observable, type Subscription } from 'rxjs';
import { pathOf } from '../../core/platform/app-urls';
import { NavigationService } from '../../core/platform/navigation.service';
import { IsAuthGuard, type PinRequest } from './is-auth.guard';
import { LOCK_INTERVAL, SessionService } from './session.service';

export interface ConsentRequest extends PinRequest {
  /**
   * Keeps the question open when the page is left: for one that comes from outside, such as from a connected app. If it
   * then ends without an answer, the PIN that was entered for it opens nothing else.
   */
  staysOpen?: boolean;
}

/** The PIN that was entered for a question. Both times are those of `SessionService.unlockedAt`. */
interface Pin {
  enteredAt: number;
  before: number;
}

/**
 * Asks the owner for consent: first for the PIN, if the wallet has one, and only then the question. So whoever enters
 * the PIN sees what is agreed to, and nobody else can agree to it.
 */
@Injectable({ providedIn: 'root' })
export class OwnerConsent {
  private readonly guard = inject(IsAuthGuard);
  private readonly navigation = inject(NavigationService);
  private readonly router = inject(Router);
  private readonly session = inject(SessionService);
  private readonly toaster = inject(ToasterService);

  /**
   * `question` opens its dialogs with the `closeOn` that it gets. That closes them once somebody else may hold the
   * phone, and lets none open over a PIN page that came while `question` was reading something. In both cases `question`
   * is called again after the PIN. Resolves with false if the user says no or closes the PIN page, and with undefined if
   * nobody has answered: the request is over, or has waited five minutes for the PIN. A wallet without a PIN is asked at
   * once; `IsAuthGuard.choosePinIfNone` lets the user choose one.
   */
  async ask(
    question: (closeOn: Observable<unknown>) => Promise<boolean | undefined>,
    { purpose, closeOn = NEVER, staysOpen }: ConsentRequest = {},
  ): Promise<boolean | undefined> {
    const isLeft = staysOpen ? NEVER : this.navigation.leaving(pathOf(this.router.url));
    const end = new Ending(merge(closeOn, isLeft));
    const pin: Pin = { enteredAt: NaN, before: 0 };
    let answer: boolean | undefined;
    try {
      answer = await this.askOwner(question, purpose, end, pin);
      return answer;
    } finally {
      end.stop();
      const isLastPin = pin.enteredAt === this.session.unlockedAt;
      if (staysOpen && answer === undefined && isLastPin) this.session.takeBackPin(pin.before);
    }
  }

  /**
   * Whether a tap decides, for a button whose page or dialog is the question. A tap while the session is locked only
   * opens the PIN page: whoever enters the PIN is told to tap again. Without a PIN, the user chooses one first.
   */
  async isOwnersTap(purpose: string): Promise<boolean> {
    if (!(await this.guard.isLocked())) return this.guard.isAuth();
    const closeOn = this.navigation.leaving(pathOf(this.router.url));
    const isOwner = await this.guard.unlock({ purpose, closeOn });
    if (isOwner) this.toaster.show({ message: 'Pin.tapAgain', duration: 4000, position: 'top' });
    return false;
  }

  private async askOwner(
    question: (closeOn: Observable<unknown>) => Promise<boolean | undefined>,
    purpose: string | undefined,
    end: Ending,
    pin: Pin,
  ): Promise<boolean | undefined> {
    for (;;) {
      const isOwner = await this.waitForOwner(purpose, end, pin);
      if (!isOwner) return isOwner;
      // Without a PIN there is nobody to tell from the owner.
      const interruption = new Ending(this.session.isAuth ? this.session.$changesHands() : NEVER);
      const closeOn = defer(() => {
        if (this.guard.isPinPageOpen) interruption.emit();
        return merge(end, interruption);
      });
      const answer = await question(closeOn).finally(() => interruption.stop());
      if (end.isOver) return undefined;
      if (!interruption.isOver) return answer;
    }
  }

  /** Opens the PIN page again if it gives up by itself. Writes down the PIN that was entered there. */
  private async waitForOwner(purpose: string | undefined, end: Ending, pin: Pin): Promise<boolean | undefined> {
    const consentEnds = Date.now() + LOCK_INTERVAL; // timers may not run while the phone sleeps
    const closeOn = new Ending(merge(end, timer(LOCK_INTERVAL)));
    try {
      for (;;) {
        await this.guard.pinPageClosed(); // it can be open for longer than this request may wait
        if (closeOn.isOver || Date.now() >= consentEnds) return undefined;
        const before = this.session.unlockedAt;
        const isOwner = await this.guard.unlock({ purpose, closeOn });
        const enteredAt = this.session.unlockedAt;
        if (enteredAt !== before) Object.assign(pin, { enteredAt, before });
        if (isOwner !== undefined) return closeOn.isOver ? undefined : isOwner;
      }
    } finally {
      closeOn.stop();
    }
  }
}

/** Emits when its source does for the first time, or at once if it already has. */
export class Ending extends ReplaySubject<unknown> {
  isOver = false;
  private readonly subscription: Subscription;

  constructor(source: Observable<unknown>) {
    super(1);
    this.subscription = source.pipe(take(1)).subscribe(() => this.emit());
  }

  emit(): void {
    this.isOver = true;
    this.next(undefined);
  }

  stop(): void {
    this.subscription.unsubscribe();
  }
}
