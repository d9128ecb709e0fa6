import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { loadLook } from '../../../core/platform/load-look';
import { BrandProductListPage } from './brand-product-list.page';

const routes: Routes = [
  {
    path: '',
    component: BrandProductListPage,
    canActivate: [loadLook('newCollectionsList', () => import('./brand-product-list-new.page'))],
  },
];

@NgModule({ imports: [BrandProductListPage, RouterModule.forChild(routes)] })
export class BrandProductListModule {}
