import { NgModule } from '@angular/core';
import { RouterModule, type Routes } from '@angular/router';
import { loadLook } from '../../../core/platform/load-look';
import { PoapNftListPage } from './poap-nft-list.page';

const routes: Routes = [
  {
    path: '',
    component: PoapNftListPage,
    canActivate: [loadLook('newCollectionsList', () => import('./poap-nft-list-new.component'))],
  },
];

@NgModule({ imports: [PoapNftListPage, RouterModule.forChild(routes)] })
export class PoapNftListPageModule {}
