/*
 * Maps the empty child path to the introduction, so a parent route can load it as a page.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { IntroPage } from './intro.page';

@NgModule({ imports: [IntroPage, RouterModule.forChild([{ path: '', component: IntroPage }])] })
export class IntroPageModule {}
