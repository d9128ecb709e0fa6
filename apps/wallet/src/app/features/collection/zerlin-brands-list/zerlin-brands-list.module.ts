import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ZerlinBrandsListPage } from './zerlin-brands-list.page';

@NgModule({ imports: [ZerlinBrandsListPage, RouterModule.forChild([{ path: '', component: ZerlinBrandsListPage }])] })
export class ZerlinBrandsListModule {}
