import { Injectable, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { NavController } from '@ionic/angular/nav-controller';
import { distinctUntilChanged, filter } from 'rxjs';
import { followsCollection, pathOf } from './app-urls';
import { NavigationService } from './navigation.service';

/** The way back from a page, for each of its looks. The page provides and injects it, so that its first visit counts. */
@Injectable()
export class BackWithinTab {
  private readonly controller = inject(NavController);
  private readonly navigation = inject(NavigationService);
  private readonly outlet = inject(IonRouterOutlet);
  private readonly router = inject(Router);
  private readonly followsCollection = this.router.currentNavigation()?.extras.info === followsCollection;
  private visits = 0;

  constructor() {
    this.navigation
      .isShown(pathOf(this.router.url))
      .pipe(distinctUntilChanged(), filter(Boolean), takeUntilDestroyed())
      .subscribe(() => this.visits++);
  }

  readonly go = async (): Promise<void> => {
    // After a return by the tab bar, the page before this one in the history is that of the other tab.
    const isReopened = this.visits > 1 && this.router.lastSuccessfulNavigation()?.trigger === 'imperative';
    if (isReopened && this.followsCollection) await this.controller.navigateBack(this.navigation.homeUrl);
    else if (!isReopened || !(await this.outlet.pop())) this.navigation.back();
  };
}
