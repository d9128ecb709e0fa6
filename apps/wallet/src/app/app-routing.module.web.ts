import { NgModule, inject } from '@angular/core';
import {
  RouterModule,
  mapToCanActivate,
  type CanLoadFn,
  type Route,
  type Routes,
  type UrlMatcher,
} from '@angular/router';
import { DeferDeeplinkGuard } from './features/incoming-links/web-edition/defer-deeplink.guard';
import { IsNotPWAGuard } from './features/incoming-links/web-edition/is-not-pwa.guard';
import { IsPWAAndSwitchNetworkGuard } from './features/incoming-links/web-edition/is-pwa-and-switch-network.guard';
import { LandingPathIsNotEmptyGuard } from './features/incoming-links/web-edition/landing-path-is-not-empty.guard';
import { SkipPWAGuard } from './features/incoming-links/web-edition/skip-pwa.guard';
import { loadPassport } from '../load-app.web';
import { recoverIfFirstNavigationFails } from './shell/first-navigation';
import { tellOfMissingParts } from './shell/missing-part-alert';
import { PlatformReadyGuard } from './shell/platform-ready.guard';

/** First segments of the app's pages. Links to them lead to the app, and are not taken for certificates. */
const pagesOfApp =
  /^(|auth|backup-.+|brand-page|chat|demo|digit-print|face-id|faq|home-.+|intro|notification|setting|share-photo|tab|test)$/;

const isPageOfApp: UrlMatcher = (segments) =>
  pagesOfApp.test(segments[0]?.path ?? '') ? { consumed: segments } : null;

// Not `canMatch`: after a refusal the router would try the landing routes.
const opensInApp: CanLoadFn = (route) => inject(DeferDeeplinkGuard).canLoad(route);

/** A page to which others link: its visitors are sent on to the app. The texts are those of the link's preview. */
const inApp = (path: string, title: string, description: string): Route => ({
  path,
  canLoad: [opensInApp],
  data: { title, description },
  loadChildren: () => [],
});

/** Shows the certificate whose link was opened. */
const passport: Route = { canActivate: mapToCanActivate([SkipPWAGuard]), loadChildren: loadPassport };

/**
 * The routes of the web edition, whose build takes this file in place of app-routing.module.ts: without the app's pages
 * in the table, their code is neither preloaded nor divided into small files that the passport needs a part of.
 */
const routes: Routes = [
  {
    path: '',
    canActivate: mapToCanActivate([PlatformReadyGuard, LandingPathIsNotEmptyGuard]),
    children: [
      inApp('export-mnemonic', 'ExportMnemonics.deepLink.title', 'ExportMnemonics.deepLink.description'),
      inApp(
        'import-custodial-mnemonic',
        'ImportCustodialMmnemonic.deeplink.title',
        'ImportCustodialMmnemonic.deeplink.description',
      ),
      // The shared link of a brand, which has a certificate for each wallet.
      inApp('tab/pending', 'CertificateInfos.nftClaim', 'CertificateInfos.nftClaimDescription'),
      { matcher: isPageOfApp, canActivate: mapToCanActivate([IsNotPWAGuard]), children: [] },
      {
        path: '',
        canActivate: mapToCanActivate([IsPWAAndSwitchNetworkGuard]),
        children: [
          { path: ':certificateIdAndpassphrase', ...passport },
          { path: ':method/:certificateIdAndpassphrase', ...passport },
        ],
      },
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
    tellOfMissingParts();
  }
}
