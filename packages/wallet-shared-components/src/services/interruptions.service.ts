import { Injectable } from '@angular/core';

/**
 * A link, a toast with news and the reminder of a backup interrupt the user. They wait while the PIN page or an alert is
 * open, and during a claim with the dialogs that follow it.
 */
@Injectable({ providedIn: 'root' })
export class Interruptions {
  private readonly holds = new Set<Promise<unknown>>();

  get areHeld(): boolean {
    return this.holds.size > 0;
  }

  /** Resolves once nothing holds them back any more, in the order of the calls. */
  async allowed(): Promise<void> {
    // A dialog that the next one follows at once leaves no gap.
    while (this.areHeld) await Promise.allSettled(this.holds);
  }

  /** Holds them back until the work has ended, or until `givenUp` resolves. */
  holdDuring<T>(work: () => Promise<T>, givenUp?: Promise<unknown>): Promise<T> {
    const working = work();
    const hold = Promise.race(givenUp ? [working, givenUp] : [working]);
    const release = (): unknown => this.holds.delete(hold);
    this.holds.add(hold);
    hold.then(release, release);
    return working;
  }
}
