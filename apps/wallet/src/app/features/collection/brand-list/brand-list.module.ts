import { NgModule, inject } from '@angular/core';
import { RouterModule, type CanActivateFn, type Routes } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { ZerlinService } from '../../../core/account/zerlin.service';
import { FeatureFlipService } from '../../../core/platform/feature-flip.service';
import { loadLook } from '../../../core/platform/load-look';
import { BrandListPage } from './brand-list.page';

/** A new wallet has no tiles, so its first screen does without their code. */
const loadTiles: CanActivateFn = async () => {
  const $isRedesigned = inject(FeatureFlipService).$isFeatureFlip('newCollectionsList');
  if (await firstValueFrom(inject(ZerlinService).$expectedAddress)) {
    await ((await firstValueFrom($isRedesigned))
      ? import('./collection-item.component')
      : import('@zerlinprivate/wallet-shared-components/tiles'));
  }
  return true;
};

const routes: Routes = [
  {
    path: '',
    component: BrandListPage,
    canActivate: [loadLook('newCollectionsList', () => import('./brand-list-new.component')), loadTiles],
  },
];

@NgModule({ imports: [BrandListPage, RouterModule.forChild(routes)] })
export class BrandListModule {}
