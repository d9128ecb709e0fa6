import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { SharePhotoPage } from './share-photo.page';

@NgModule({ imports: [SharePhotoPage, RouterModule.forChild([{ path: '', component: SharePhotoPage }])] })
export class SharePhotoPageModule {}
