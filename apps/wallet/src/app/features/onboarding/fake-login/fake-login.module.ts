/*
 * Maps the empty child path to the fake login page, so a parent route can load it.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { FakeLoginPage } from './fake-login.page';

@NgModule({ imports: [FakeLoginPage, RouterModule.forChild([{ path: '', component: FakeLoginPage }])] })
export class FakeLoginModule {}
