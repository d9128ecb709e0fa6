import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ScanZozidPage } from './scan-zozid.page';

@NgModule({ imports: [ScanZozidPage, RouterModule.forChild([{ path: '', component: ScanZozidPage }])] })
export class ScanZozidPageModule {}
