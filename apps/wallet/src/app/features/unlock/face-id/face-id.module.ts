import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { FaceIdPage } from './face-id.page';

@NgModule({ imports: [FaceIdPage, RouterModule.forChild([{ path: '', component: FaceIdPage }])] })
export class FaceIdPageModule {}
