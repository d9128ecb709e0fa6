import { Injectable, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { BehaviorSubject, debounce, timer } from 'rxjs';
import { CommonService } from './common.service';

/** Milliseconds after which a wait is seen. From its start, taps are blocked. */
const unseenTime = 300;

/** In milliseconds. */
const longestDownload = 30_000;

/** Milliseconds that the loader takes to fade. Work that starts meanwhile continues the same wait. */
const fadingTime = 120;

export interface LoaderOptions {
  /** Holds the loader up until `dismiss` is called with a label. */
  label?: string;
  /** A translation key or a ready text, shown under the spinner. */
  title?: string;
}

export interface WorkOptions extends Pick<LoaderOptions, 'title'> {
  /** Adds a note that a transaction is pending. */
  fromBlockchain?: boolean;
  /** What a press of back does meanwhile. By default nothing, for an action must not go on unseen. */
  onBack?: () => void;
}

/** Shows and hides the one loader of the app. */
@Injectable({ providedIn: 'root' })
export class LoaderService {
  private readonly common = inject(CommonService);
  private readonly title = signal<string | undefined>(undefined);
  private readonly visible = new BehaviorSubject(false);
  private readonly fromBlockchain = new BehaviorSubject(false);

  /** What the loader said when it was last shown. */
  private last = { title: undefined as string | undefined, fromBlockchain: false };
  /** Between a `showLoader` and the `dismiss` that ends it. */
  private awaitsDismiss = false;
  /** Work that has not ended yet, the latest last. */
  private readonly running = new Set<Pick<WorkOptions, 'onBack'>>();

  readonly loader$ = this.visible.asObservable();
  readonly fromBlockchain$ = this.fromBlockchain.asObservable();

  /** Whether the user sees the loader, or it is just fading. A short wait is never seen. */
  readonly isSeen = toSignal(this.visible.pipe(debounce((isShown) => timer(isShown ? unseenTime : fadingTime))), {
    initialValue: false,
  });

  /** While it is set, a plain `dismiss` leaves the loader up. There is one label, not a stack of them. */
  loaderLabel?: string;

  get isVisible(): boolean {
    return this.visible.value;
  }

  get loaderTitle(): string | undefined {
    return this.title();
  }
  set loaderTitle(title: string | undefined) {
    this.title.set(title);
  }

  /**
   * Shows the loader until the work has succeeded or failed. Calls may overlap or nest, and a `dismiss` from elsewhere
   * does not hide it early.
   */
  async during<T>(work: () => Promise<T>, options?: WorkOptions): Promise<T> {
    const end = this.begin(options);
    try {
      return await work();
    } finally {
      end();
    }
  }

  /** `during` for work that sends nothing: a press of back gives it up, and the result is undefined. */
  untilBack<T>(work: () => Promise<T>, options?: Pick<WorkOptions, 'title'>): Promise<T | undefined> {
    let onBack!: () => void;
    const givenUp = new Promise<undefined>((resolve) => (onBack = () => resolve(undefined)));
    return this.during(() => Promise.race([work(), givenUp]), { ...options, onBack });
  }

  /**
   * `during` for the code of what a tap opens. On the web it may still be on its way, and without the loader, further taps
   * would open one thing on top of the other. If it doesn't arrive, it counts as missing: a browser can wait for minutes.
   */
  load<Code>(load: () => Promise<Code>): Promise<Code> {
    return this.during(() =>
      withTimeout(longestDownload, load(), new Error('A dynamically imported module has not arrived')),
    );
  }

  /** `during` for work that is no promise: it lasts until the returned function is called. */
  begin({ title, fromBlockchain, onBack }: WorkOptions = {}): () => void {
    const work = { onBack };
    this.running.add(work);
    if (fromBlockchain) this.showBlockchainNote();
    this.show(title);
    return () => {
      this.running.delete(work);
      this.hideIfIdle();
    };
  }

  /** Runs what follows a wait at once. A loader that is still seen stays for it, but none is raised. */
  prolong<T>(work: () => Promise<T>): Promise<T> {
    if (!this.isSeen()) return work();
    if (!this.isVisible) {
      this.fromBlockchain.next(this.last.fromBlockchain);
      this.loaderTitle = this.last.title;
    }
    return this.during(work);
  }

  /** Call it in place of all else that the back key does while the loader is shown. */
  pressBack(): void {
    const running = [...this.running];
    if (!this.awaitsDismiss && running.every(({ onBack }) => onBack)) running.at(-1)?.onBack!();
  }

  /** For a loader that another page is to dismiss. Otherwise use `during`. */
  showLoader({ label, title }: LoaderOptions = {}): void {
    if (label) this.loaderLabel = label;
    this.awaitsDismiss = true;
    this.show(title);
  }

  /** `showLoader`, with a note that a transaction is pending. */
  showLoaderWithBlockchain(): void {
    this.showBlockchainNote();
    this.showLoader();
  }

  /** Ends all calls of `showLoader` at once. Any label given releases the pending one. */
  dismiss(label?: string | boolean): void {
    if (label) this.loaderLabel = undefined;
    if (this.loaderLabel) return;
    this.awaitsDismiss = false;
    this.hideIfIdle();
  }

  private showBlockchainNote(): void {
    this.common.logEvent('blockchainLoader', {});
    this.fromBlockchain.next(true);
  }

  private show(title?: string): void {
    if (title) this.loaderTitle = title;
    if (!this.isVisible) this.visible.next(true);
  }

  private hideIfIdle(): void {
    if (this.awaitsDismiss || this.running.size) return;
    if (this.isVisible) this.last = { title: this.loaderTitle, fromBlockchain: this.fromBlockchain.value };
    this.fromBlockchain.next(false);
    this.loaderTitle = undefined;
    this.visible.next(false);
  }
}
