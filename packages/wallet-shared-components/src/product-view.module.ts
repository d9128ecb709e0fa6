import { NgModule } from '@angular/core';
import { BackUpWarnModalComponent } from './backup/back-up-warn-modal.component';

/** The passport of a product and what opens from it. */
@NgModule({ imports: [BackUpWarnModalComponent], exports: [BackUpWarnModalComponent] })
export class ProductViewModule {}
