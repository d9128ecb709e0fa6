import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { PoapNftListPage } from './poap-nft-list.page';

@NgModule({ imports: [PoapNftListPage, RouterModule.forChild([{ path: '', component: PoapNftListPage }])] })
export class PoapNftListPageModule {}
