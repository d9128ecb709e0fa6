/*
 * Maps the empty child path to the certificate card page, so a parent route can load it.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CertificateCardPage } from './certificate-card.page';

@NgModule({ imports: [CertificateCardPage, RouterModule.forChild([{ path: '', component: CertificateCardPage }])] })
export class CertificateCardModule {}
