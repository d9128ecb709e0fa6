import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { DigitPrintPage } from './digit-print.page';

@NgModule({ imports: [DigitPrintPage, RouterModule.forChild([{ path: '', component: DigitPrintPage }])] })
export class DigitPrintPageModule {}
