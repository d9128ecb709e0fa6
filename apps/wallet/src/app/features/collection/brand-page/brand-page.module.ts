import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { BrandPage } from './brand-page.page';

@NgModule({ imports: [BrandPage, RouterModule.forChild([{ path: '', component: BrandPage }])] })
export class BrandPageModule {}
