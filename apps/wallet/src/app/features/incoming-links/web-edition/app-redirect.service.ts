import { DOCUMENT, Injectable, inject } from '@angular/core';
import { firstValueFrom, timeout, type Observable } from 'rxjs';
import type { DeepLink } from '../branch.service';

/** Sends the visitors of the web edition on to the app, by a link of the deep-link service. */
@Injectable({ providedIn: 'root' })
export class AppRedirectService {
  private readonly location = inject(DOCUMENT).location;

  /** The full address of the page, which is the link that brought the visitor. */
  get address(): string {
    return this.location.href;
  }

  /** Whether the browser is on its way. The way back leads here, unless the page is replaced. */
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
