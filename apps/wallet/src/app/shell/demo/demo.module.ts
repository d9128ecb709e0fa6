import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { DemoPage } from './demo.page';

@NgModule({ imports: [DemoPage, RouterModule.forChild([{ path: '', component: DemoPage }])] })
export class DemoModule {}
