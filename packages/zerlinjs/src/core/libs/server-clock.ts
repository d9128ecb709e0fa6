import { withTimeout } from './promise/with-timeout.ts';

/** Milliseconds by which the device's two clocks may drift apart before the server's time is asked for again. */
const tolerance = 1000;
/** Milliseconds for which a token waits for the answer, and for which the answer is of use. */
const [tokenTimeout, answerTimeout] = [3000, 30_000];

interface Reading {
  /** How far the server's clock is ahead of the device's. */
  ahead: number;
  /** The device's time when `performance.now()` was 0. It changes when somebody sets the clock or the device sleeps. */
  origin: number;
  /** No server has told its time. */
  isGuess: boolean;
}

/**
 * The time of the indexing API, which also holds for the servers that check access tokens. Never late, but early by up to
 * a second and the time that the last answer took. The device's clock can be days off, and be set right at any time.
 */
class ServerClock {
  private reading?: Reading;
  private asking?: Promise<void>;
  private resolveLearned!: () => void;
  /** Resolves with the first answer, or once a token could no longer wait for it. */
  readonly learned = new Promise<void>((resolve) => (this.resolveLearned = resolve));

  /** False until the first answer, and again after the device's clock was set. */
  get isKnown(): boolean {
    return !!this.reading && Math.abs(deviceOrigin() - this.reading.origin) < tolerance;
  }

  /** Milliseconds by which the device's clock is wrong, in either direction. */
  get error(): number {
    return this.isKnown ? Math.abs(this.reading!.ahead) : 0;
  }

  now(): number {
    return Date.now() + (this.isKnown ? this.reading!.ahead : 0);
  }

  /** Takes the `Date` header of an answer that has just come. While a server hides it, the device's clock has to do. */
  learn(date?: string | null): void {
    const time = Date.parse(date ?? '');
    if (!time && this.isKnown) return;
    this.reading = { ahead: time ? time - Date.now() : 0, origin: deviceOrigin(), isGuess: !time };
    this.resolveLearned();
  }

  /** Resolves once the time is known. For a silent server only the first call waits, and not for long. */
  async ask(readDate: () => Promise<string | null | undefined>): Promise<void> {
    if (this.isKnown && !this.reading!.isGuess) return;
    this.asking ??= withTimeout(answerTimeout, readDate())
      .then((date) => this.learn(date))
      .catch(() => undefined)
      .finally(() => (this.asking = undefined));
    if (this.isKnown) return;
    await withTimeout(tokenTimeout, this.asking).catch(() => undefined);
    this.learn();
  }
}

const deviceOrigin = (): number => Date.now() - performance.now();

/** One for the whole process, as the device has one clock. */
export const serverClock = new ServerClock();
