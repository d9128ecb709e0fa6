import { Injectable, inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { firstValueFrom, map, take, type Observable } from 'rxjs';
import * as v from 'valibot';
import type { FeatureFlipEntry } from '../../../config/feature-flips';
import { storageKeys } from '../../../config/storage-keys';
import { environment } from '../../../environments/environment';
import { NativeStorageObservableCache } from './observable-cache-storage';
import { StorageService } from './storage.service';

const StoredFlips = v.array(
  v.looseObject({ name: v.string(), activated: v.boolean(), platforms: v.nullish(v.array(v.string())) }),
);

/**
 * Feature flags. The edition's defaults apply until a flip is switched on the device. From then on the device uses its
 * stored list, and later changes to the defaults don't reach it.
 */
@Injectable({ providedIn: 'root' })
export class FeatureFlipService {
  private readonly platform = inject(Platform);
  private readonly flips = new NativeStorageObservableCache<readonly FeatureFlipEntry[]>(
    inject(StorageService).nativeStorage,
    storageKeys.featureFlips,
    environment.featureFlips,
    StoredFlips,
  );

  /** All flips, with `activated` evaluated for this platform. Emits again whenever any flip is switched. */
  $features(): Observable<FeatureFlipEntry[]> {
    return this.flips
      .get()
      .pipe(map((flips) => flips.map((flip) => ({ ...flip, activated: this.isOnForThisPlatform(flip) }))));
  }

  /** Emits for every switch of any flip, also when this one stays as it was. */
  $isFeatureFlip(name: string): Observable<boolean> {
    return this.$features().pipe(map((flips) => flips.find((flip) => flip.name === name)?.activated ?? false));
  }

  $isFeatureFlipOnce(name: string): Observable<boolean> {
    return this.$isFeatureFlip(name).pipe(take(1));
  }

  async switchFeatureFlip(name: string): Promise<void> {
    const flips = await firstValueFrom(this.flips.get());
    if (!flips.some((flip) => flip.name === name)) return;
    await this.flips.update((flips) =>
      flips.map((flip) => (flip.name === name ? { ...flip, activated: !flip.activated } : flip)),
    );
  }

  private isOnForThisPlatform({ activated, platforms }: FeatureFlipEntry): boolean {
    return activated && (!platforms || platforms.some((platform) => this.platform.is(platform as 'ios')));
  }
}
