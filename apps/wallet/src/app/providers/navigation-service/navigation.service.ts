import { Location } from '@angular/common';
import { Injectable, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { ReplaySubject } from 'rxjs';

/** Where the user has been, and the way back. */
@Injectable({ providedIn: 'root' })
export class NavigationService {
  private readonly location = inject(Location);
  private readonly router = inject(Router);

  /** Oldest first. A step back adds the page it led to once more. */
  readonly history: string[] = [];
  readonly currentRoute = new ReplaySubject<string>(1);

  constructor() {
    this.router.events.subscribe((event) => {
      if (!(event instanceof NavigationEnd)) return;
      this.history.push(event.urlAfterRedirects);
      this.currentRoute.next(event.urlAfterRedirects);
    });
  }

  /** To the page before, or to the first page when the app was opened on this one. */
  back(): void {
    this.history.pop();
    if (this.history.length) this.location.back();
    else void this.router.navigateByUrl('/');
  }
}
