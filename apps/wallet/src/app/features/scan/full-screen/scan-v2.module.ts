import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ScanV2Page } from './scan-v2.page';

@NgModule({ imports: [ScanV2Page, RouterModule.forChild([{ path: '', component: ScanV2Page }])] })
export class ScanV2PageModule {}
