import { signal } from '@angular/core';

/** About a second and a half. A shaking hand or a refocus loses a code for a few frames. */
const framesUntilForgotten = 12;

/** Remembers the codes that were handled for as long as they stay in view, so that each is handled once. */
export class HandledCodes {
  /** For each code, the number of frames since it was last seen. */
  private readonly missedFrames = new Map<string, number>();
  /** Codes to which the user has said yes or no. If the scanner is opened anew, each is kept until it is seen again. */
  private readonly answered = new Set<string>();
  private readonly seenAgain = signal(false);

  /** Whether the camera sees a code that is being ignored. */
  readonly isAnyInView = this.seenAgain.asReadonly();

  /** Call it for every frame. True if the frame shows a code that is not remembered; from then on it is. */
  isNew(text: string | undefined): text is string {
    const isKnown = text !== undefined && (this.missedFrames.has(text) || this.answered.has(text));
    for (const [code, missed] of this.missedFrames) {
      if (code === text || missed + 1 < framesUntilForgotten) this.missedFrames.set(code, missed + 1);
      else this.remove(code);
    }
    if (text !== undefined || !this.missedFrames.size) this.seenAgain.set(isKnown);
    if (text === undefined) return false;
    this.missedFrames.set(text, 0);
    return !isKnown;
  }

  markAsAnswered(text: string): void {
    this.answered.add(text);
  }

  /** Call it when the user opens the scanner. */
  forgetUnanswered(): void {
    this.missedFrames.clear();
    this.seenAgain.set(false);
  }

  forget(): void {
    this.answered.clear();
    this.forgetUnanswered();
  }

  private remove(code: string): void {
    this.missedFrames.delete(code);
    this.answered.delete(code);
  }
}
