import { Injectable, inject, signal } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import { CommonService } from './common.service';

export interface LoaderOptions {
  /** Holds the loader up until `dismiss` is called with a label. */
  label?: string;
  /** A translation key or a ready text, shown under the spinner. */
  title?: string;
}

/** Shows and hides the one loader of the app. */
@Injectable({ providedIn: 'root' })
export class LoaderService {
  private readonly common = inject(CommonService);
  private readonly title = signal<string | undefined>(undefined);

  readonly loader$ = new BehaviorSubject(false);
  readonly fromBlockchain$ = new BehaviorSubject(false);

  /** While it is set, a plain `dismiss` leaves the loader up. There is one label, not a stack of them. */
  loaderLabel?: string;

  get loaderTitle(): string | undefined {
    return this.title();
  }
  set loaderTitle(title: string | undefined) {
    this.title.set(title);
  }

  showLoader(options: LoaderOptions = {}): void {
    if (options.label) this.loaderLabel = options.label;
    if (options.title) this.loaderTitle = options.title;
    if (!this.loader$.value) this.loader$.next(true);
  }

  /** The loader, with a word that a transaction is on its way. */
  showLoaderWithBlockchain(): void {
    this.common.logEvent('blockchainLoader', {});
    this.fromBlockchain$.next(true);
    this.showLoader();
  }

  /** Hides the loader, however often it was shown. Any label given releases the pending one. */
  dismiss(label?: string | boolean): void {
    if (label) this.loaderLabel = undefined;
    if (this.loaderLabel) return;
    this.fromBlockchain$.next(false);
    this.loaderTitle = undefined;
    this.loader$.next(false);
  }
}
