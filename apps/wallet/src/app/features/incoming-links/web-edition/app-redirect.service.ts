import { DOCUMENT, Injectable, inject } from '@angular/core';
import { firstValueFrom, timeout, type Observable } from 'rxjs';
import type { DeepLink } from '../branch.service';

/** Redirects visitors of the web edition to the app, by a link of the deep-link service. */
@Injectable({ providedIn: 'root' })
export class AppRedirectService {
  private readonly location = inject(DOCUMENT).location;

  /** The current URL, which is the link that the visitor opened. */
  get address(): string {
    return this.location.href;
  }

  /** Redirects to the link; false if it could not be fetched. With `replace` this page is dropped from the history. */
  async follow(link: Observable<DeepLink>, { replace = false } = {}): Promise<boolean> {
    try {
      const { url } = await firstValueFrom(link.pipe(timeout(10_000)));
      if (replace) this.location.replace(url);
      else this.location.assign(url);
      return true;
    } catch (error) {
      console.warn('No link to the app', error);
      return false;
    }
  }
}
