import { Location } from '@angular/common';
import { Injectable, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import type { Network } from '@zerlin/deployment';
import { of, type Observable } from 'rxjs';

/** What a link to a certificate says. */
export interface DeepLinkObject {
  /** What the link asks for: "requestOwnership", "proof", … */
  method: string;
  certificateId: number | string;
  passphrase?: string;
  network?: Network;
}

/** Takes every link that reaches the wallet from outside. */
@Injectable({ providedIn: 'root' })
export class HandleLinkService {
  private readonly location = inject(Location);
  private readonly navigation = inject(NavController);

  /** Emits a certificate for the caller to show, the link if it opened a page, or false for a WalletConnect link. */
  handleLink(link: string): Observable<DeepLinkObject | string | false> {
    return of(link); // No link is understood yet.
  }

  /** Opens a page with the collection before it in the history. */
  redirectWithFirstNavigation(url: string): void {
    this.location.go('/tab/brand-list/', '', { page_id: 1 });
    void this.navigation.navigateForward(url);
  }
}
