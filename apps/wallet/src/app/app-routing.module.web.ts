import { NgModule } from '@angular/core';
import { RouterModule, mapToCanActivate, type Routes, type UrlMatcher } from '@angular/router';
import { IsNotPWAGuard } from './features/incoming-links/web-edition/is-not-pwa.guard';
import { LandingPathIsNotEmptyGuard } from './features/incoming-links/web-edition/landing-path-is-not-empty.guard';
import { loadPassport } from '../load-app.web';
import { exportMnemonic, importCustodialMnemonic, landing, sharedCertificate } from './landing-routes';
import { recoverIfFirstNavigationFails } from './shell/first-navigation';
import { PlatformReadyGuard } from './shell/platform-ready.guard';

/** First segments of the app's pages. They are refused, and not taken for certificates. */
const pagesOfApp =
  /^(|auth|backup-.+|brand-page|chat|demo|digit-print|face-id|faq|home-.+|intro|notification|setting|share-photo|tab|test)$/;

const isPageOfApp: UrlMatcher = (segments) =>
  pagesOfApp.test(segments[0]?.path ?? '') ? { consumed: segments } : null;

const neverLoaded = { loadChildren: (): Routes => [] };

/**
 * The routes of the web edition, whose build takes this file in place of app-routing.module.ts: without the app's pages
 * in the table, their code is neither preloaded nor divided into small files that the passport needs a part of.
 */
const routes: Routes = [
  {
    path: '',
    canActivate: mapToCanActivate([PlatformReadyGuard, LandingPathIsNotEmptyGuard]),
    children: [
      { ...exportMnemonic, ...neverLoaded },
      { ...importCustodialMnemonic, ...neverLoaded },
      { ...sharedCertificate, ...neverLoaded },
      { matcher: isPageOfApp, canActivate: mapToCanActivate([IsNotPWAGuard]), children: [] },
      landing(loadPassport),
    ],
  },
];

@NgModule({
  imports: [RouterModule.forRoot(routes, { bindToComponentInputs: true })],
  exports: [RouterModule],
})
export class AppRoutingModule {
  constructor() {
    recoverIfFirstNavigationFails();
  }
}
