import { inject } from '@angular/core';
import type { CanMatchFn } from '@angular/router';
import { FeatureFlipService } from './feature-flip.service';

/** While the flip is off, the route's address is as unknown as any other that has no page. */
export const behindFlip =
  (flip: string): CanMatchFn =>
  () =>
    inject(FeatureFlipService).$isFeatureFlipOnce(flip);
