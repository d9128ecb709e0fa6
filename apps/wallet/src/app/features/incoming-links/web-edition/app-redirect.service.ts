import { DOCUMENT, Injectable, inject } from '@angular/core';
import { withTimeout } from '@zerlin/zerlinjs/promise';
import { firstValueFrom, type Observable } from 'rxjs';
import type { DeepLink } from '../branch.service';

/** The deep-link service has given no link to the app, for the reason in `cause`. */
export class NoWayToApp extends Error {}

/** Redirects visitors of the web edition to the app, by a link of the deep-link service. */
@Injectable({ providedIn: 'root' })
export class AppRedirectService {
  private readonly location = inject(DOCUMENT).location;

  /** The current URL, which is the link that the visitor opened. */
  get address(): string {
    return this.location.href;
  }

  /** Like `address`, but with the passphrase as it was written, which the app needs. `URL` would escape it again. */
  get passportLink(): string {
    const { origin, pathname, search, hash } = this.location;
    return origin + decodeURIComponent(pathname) + search + hash;
  }

  /**
   * For a guard, in place of a page that the web edition doesn't have. Drops the address from the history: going back to
   * it would redirect again.
   */
  async leaveFor(link: Observable<DeepLink>): Promise<false> {
    await this.follow(link, { replace: true }).catch((cause: unknown) => {
      throw new NoWayToApp('The deep-link service has given no link', { cause });
    });
    return false;
  }

  /** Rejects if the link could not be fetched. With `replace` this page is dropped from the history. */
  async follow(link: Observable<DeepLink>, { replace = false } = {}): Promise<void> {
    const { url } = await withTimeout(10_000, firstValueFrom(link));
    if (replace) this.location.replace(url);
    else this.location.assign(url);
  }
}
