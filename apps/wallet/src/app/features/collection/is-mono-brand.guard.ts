import { Injectable, inject } from '@angular/core';
import { Router, type UrlTree } from '@angular/router';
import { combineLatest, filter, firstValueFrom, map, of, startWith, take, timeout } from 'rxjs';
import { ZerlinService } from '../../core/account/zerlin.service';
import { singleFlight } from '../../core/helpers/single-flight';
import { badgeListUrl, collectionUrl } from '../../core/platform/app-urls';
import { NavigationService } from '../../core/platform/navigation.service';
import { PoapService } from '../badges/poap.service';
import { brandUrl, leavesEmptyList } from './collection-urls';
import { MyCertificatesService } from './my-certificates.service';

/** Milliseconds after which the guard stops waiting, and the collection opens in its loading state. */
const answerTimeout = 3000;

/** Skips a collection of one tile: leads straight to the list of the only brand, or to that of the badges. */
@Injectable({ providedIn: 'root' })
export class IsMonoBrand {
  private readonly badges = inject(PoapService);
  private readonly certificates = inject(MyCertificatesService);
  private readonly navigation = inject(NavigationService);
  private readonly router = inject(Router);
  private readonly zerlin = inject(ZerlinService);

  async canActivate(): Promise<true | UrlTree> {
    const isNewWallet = !(await firstValueFrom(this.zerlin.$expectedAddress));
    let url = isNewWallet ? collectionUrl : await this.firstList();
    // The indexing API may contradict itself: never lead back to the list that has just found itself empty.
    if (url === this.router.url && this.router.currentNavigation()?.extras.info === leavesEmptyList)
      url = collectionUrl;
    this.navigation.homeUrl = url;
    return url === collectionUrl || this.router.parseUrl(url);
  }

  /** Another tap on back or on the tab joins the wait: one that began anew each time would never end. */
  private readonly firstList = singleFlight((): Promise<string> => {
    const $grouping = this.certificates.getAllMyCertificatesGroupedByIssuer({ readAhead: true });
    const $badges = this.badges.getMyPoapNfts().pipe(take(1), startWith(undefined));
    const $url = combineLatest([$grouping, $badges]).pipe(
      map(([{ status, value = {} }, badges]) => {
        const [issuer, ...others] = Object.keys(value);
        if (status === 'failed' || others.length) return collectionUrl; // several brands last time: no need to wait
        if (status === 'reading' || !badges) return undefined;
        if (badges.length) return issuer === undefined ? badgeListUrl : collectionUrl;
        return issuer ? brandUrl(issuer) : collectionUrl;
      }),
      filter(Boolean),
      timeout({ first: answerTimeout, with: () => of(collectionUrl) }),
    );
    return firstValueFrom($url);
  });
}
