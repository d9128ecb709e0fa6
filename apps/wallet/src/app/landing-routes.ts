import { inject } from '@angular/core';
import { mapToCanActivate, type CanLoadFn, type Route } from '@angular/router';
import { DeferDeeplinkGuard } from './features/incoming-links/web-edition/defer-deeplink.guard';
import { IsPWAAndSwitchNetworkGuard } from './features/incoming-links/web-edition/is-pwa-and-switch-network.guard';
import { SkipPWAGuard } from './features/incoming-links/web-edition/skip-pwa.guard';

// Not `canMatch`: after a refusal the router would try the landing routes.
const opensInApp: CanLoadFn = (route) => inject(DeferDeeplinkGuard).canLoad(route);

/** Partners link to these two pages. The web edition sends their visitors on to the app. */
export const exportMnemonic = {
  path: 'export-mnemonic',
  canLoad: [opensInApp],
  data: { title: 'ExportMnemonics.deepLink.title', description: 'ExportMnemonics.deepLink.description' },
} satisfies Route;
export const importCustodialMnemonic = {
  path: 'import-custodial-mnemonic',
  canLoad: [opensInApp],
  data: {
    title: 'ImportCustodialMmnemonic.deeplink.title',
    description: 'ImportCustodialMmnemonic.deeplink.description',
  },
} satisfies Route;

/** The shared link of a brand, which has a certificate for each wallet. */
export const sharedCertificate = {
  path: 'tab/pending',
  canLoad: [opensInApp],
  data: { title: 'CertificateInfos.nftClaim', description: 'CertificateInfos.nftClaimDescription' },
} satisfies Route;

/** Shows the certificate whose link was opened, in the web edition. */
export function landing(loadPassport: Route['loadChildren']): Route {
  const route = { canActivate: mapToCanActivate([SkipPWAGuard]), loadChildren: loadPassport };
  return {
    path: '',
    canActivate: mapToCanActivate([IsPWAAndSwitchNetworkGuard]),
    children: [
      { path: ':certificateIdAndpassphrase', ...route },
      { path: ':method/:certificateIdAndpassphrase', ...route },
    ],
  };
}
