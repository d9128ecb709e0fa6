import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { HomeImportPage } from './home-import.page';

@NgModule({ imports: [HomeImportPage, RouterModule.forChild([{ path: '', component: HomeImportPage }])] })
export class HomeImportPageModule {}
