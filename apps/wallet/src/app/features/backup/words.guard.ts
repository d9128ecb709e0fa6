import { inject } from '@angular/core';
import { Router, type CanActivateFn } from '@angular/router';
import { showsWords } from '../../core/platform/app-urls';
import { NavigationService } from '../../core/platform/navigation.service';
import { IsAuthGuard } from '../unlock/is-auth.guard';

/**
 * For the pages that show the wallet's words. Any other way there than by the app's own buttons counts as a link, which
 * may be a stranger's: it takes a typed PIN, also while the session is unlocked.
 */
export const wordsGuard: CanActivateFn = () => {
  const guard = inject(IsAuthGuard);
  const isAskedFor = inject(Router).currentNavigation()?.extras.info === showsWords;
  return isAskedFor || inject(NavigationService).isStepBack() ? guard.canActivate() : guard.typePin('Pin.opensWords');
};
