import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BrandProductListPage } from './brand-product-list.page';

@NgModule({ imports: [BrandProductListPage, RouterModule.forChild([{ path: '', component: BrandProductListPage }])] })
export class BrandProductListModule {}
