import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { distinctUntilChanged, filter } from 'rxjs';
import { pathOf } from './app-urls';
import { NavigationService } from './navigation.service';

/** Returns the action of a page's back button. Call it in an initializer of the page. */
export function backWithinTab(): () => Promise<void> {
  const [navigation, outlet, router] = [inject(NavigationService), inject(IonRouterOutlet), inject(Router)];
  let visits = 0;
  navigation
    .isShown(pathOf(router.url))
    .pipe(distinctUntilChanged(), filter(Boolean), takeUntilDestroyed())
    .subscribe(() => visits++);

  return async () => {
    // After a return by the tab bar, the page before this one in the history is that of the other tab.
    const isReopened = visits > 1 && router.lastSuccessfulNavigation()?.trigger === 'imperative';
    if (!isReopened || !(await outlet.pop())) navigation.back();
  };
}
