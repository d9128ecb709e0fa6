import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BrandListPage } from './brand-list.page';

@NgModule({ imports: [BrandListPage, RouterModule.forChild([{ path: '', component: BrandListPage }])] })
export class BrandListModule {}
