import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { loadLook } from '../../../core/platform/load-look';
import { BrandListPage } from './brand-list.page';

const routes: Routes = [
  {
    path: '',
    component: BrandListPage,
    canActivate: [loadLook('newCollectionsList', () => import('./brand-list-new.component'))],
  },
];

@NgModule({ imports: [BrandListPage, RouterModule.forChild(routes)] })
export class BrandListModule {}
