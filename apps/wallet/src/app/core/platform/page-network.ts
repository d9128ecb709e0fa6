import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { Network } from '@zerlin/deployment';
import { BehaviorSubject, combineLatest, distinctUntilChanged, map, type Observable } from 'rxjs';
import { pathOf } from './app-urls';
import { NavigationService } from './navigation.service';

/** The network of the certificate that the page on the screen shows. */
@Injectable({ providedIn: 'root' })
export class PageNetwork {
  private readonly $route = inject(NavigationService).currentRoute;
  private readonly router = inject(Router);
  private readonly networks = new BehaviorSubject<Readonly<Record<string, Network | undefined>>>({});

  /** Undefined on a page that shows no certificate. */
  readonly $current: Observable<Network | undefined> = combineLatest([this.$route, this.networks]).pipe(
    map(([url, networks]) => networks[pathOf(url)]),
    distinctUntilChanged(),
  );

  /** For a page at `path`, by default the one that is being opened. */
  set(network: Network | undefined, path = pathOf(this.router.url)): void {
    this.networks.next({ ...this.networks.value, [path]: network });
  }
}
