import { inject } from '@angular/core';
import type { CanActivateFn } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { FeatureFlipService } from './feature-flip.service';

/**
 * Downloads a page's redesigned look before the page opens, if its flip is on. So a failed download is a failed
 * navigation, and not an empty page.
 */
export const loadLook =
  (flip: string, load: () => Promise<unknown>): CanActivateFn =>
  async () => {
    if (await firstValueFrom(inject(FeatureFlipService).$isFeatureFlip(flip))) await load();
    return true;
  };
