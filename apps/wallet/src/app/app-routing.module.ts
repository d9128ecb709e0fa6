import { NgModule, inject } from '@angular/core';
import { Router, RouterModule, mapToCanActivate, type CanActivateFn, type Route, type Routes } from '@angular/router';
import { collectionUrl } from './core/platform/app-urls';
import { PreloadAfterFirstScreen } from './core/platform/first-screen';
import { wordsGuard } from './features/backup/words.guard';
import { FakeLoginGuard } from './features/onboarding/fake-login.guard';
import { HasOnboardedGuard } from './features/onboarding/has-onboarded.guard';
import { UserAgreedAndOnboardedGuard } from './features/onboarding/user-agreed-and-onboarded.guard';
import { IsAuthGuard } from './features/unlock/is-auth.guard';
import { recoverIfFirstNavigationFails } from './shell/first-navigation';
import { PlatformReadyGuard } from './shell/platform-ready.guard';

const requiresPin = mapToCanActivate([IsAuthGuard]);

/** The PIN page is a dialog that closes after the PIN, so a link to it needs a page to lead on to. */
const pinThenCollection: CanActivateFn = () => {
  const collection = inject(Router).parseUrl(collectionUrl);
  return inject(IsAuthGuard)
    .canActivate()
    .then(() => collection);
};

// The tabs and the collection arrive while Angular starts. The router, which asks for one after the other, asks again if
// this fails.
import('./shell/tab/tab.module').catch(() => undefined);
import('./features/collection/brand-list/brand-list.module').catch(() => undefined);

const loadChat: Route['loadChildren'] = () =>
  import('./features/messages/thread/chat.module').then((m) => m.ChatPageModule);
/** The pages of the app. */
const app: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'tab/brand-list' },
  {
    path: 'digit-print',
    loadChildren: () => import('./features/unlock/fingerprint/digit-print.module').then((m) => m.DigitPrintPageModule),
  },
  {
    path: 'face-id',
    loadChildren: () => import('./features/unlock/face-id/face-id.module').then((m) => m.FaceIdPageModule),
  },
  { path: 'tab', loadChildren: () => import('./shell/tab/tab.module').then((m) => m.TabPageModule) },
  {
    path: 'backup-viewer',
    canActivate: requiresPin,
    loadChildren: () =>
      import('./features/backup/words-intro/backup-viewer.module').then((m) => m.BackupViewerPageModule),
  },
  {
    path: 'backup-words',
    canActivate: [wordsGuard],
    loadChildren: () =>
      import('./features/backup/words-show/backup-viewer1.module').then((m) => m.BackupViewer1PageModule),
  },
  {
    path: 'backup-sort',
    canActivate: [wordsGuard],
    loadChildren: () =>
      import('./features/backup/words-check/backup-viewer2.module').then((m) => m.BackupViewer2PageModule),
  },
  {
    path: 'backup-import',
    canActivate: requiresPin,
    loadChildren: () =>
      import('./features/backup/restore-words/backup-import.module').then((m) => m.BackupImportPageModule),
  },
  {
    path: 'home-backup',
    canActivate: requiresPin,
    loadChildren: () => import('./features/backup/overview/home-backup.module').then((m) => m.HomeBackupPageModule),
  },
  {
    path: 'home-import',
    canActivate: requiresPin,
    loadChildren: () => import('./features/backup/restore/home-import.module').then((m) => m.HomeImportPageModule),
  },
  { path: 'notification/:network/:certificateId', loadChildren: loadChat },
  { path: 'chat', loadChildren: loadChat },
  { path: 'faq', loadChildren: () => import('./features/settings/faq/faq.module').then((m) => m.FaqPageModule) },
  {
    path: 'setting',
    loadChildren: () => import('./features/settings/overview/setting.module').then((m) => m.SettingPageModule),
  },
  {
    path: 'brand-page/:brandId',
    loadChildren: () => import('./features/collection/brand-page/brand-page.module').then((m) => m.BrandPageModule),
  },
  {
    path: 'share-photo',
    loadChildren: () =>
      import('./features/passport/share-photo/share-photo.module').then((m) => m.SharePhotoPageModule),
  },
  {
    path: 'test/import-encrypted-mnemonic',
    canActivate: requiresPin, // it shows a recovery phrase
    loadChildren: () =>
      import('./features/custodial/test-landing-page/import-encrypted-mnemonic.module').then(
        (m) => m.ImportEncryptedMnemonicModule,
      ),
  },
  {
    path: 'demo',
    data: { preload: false },
    loadChildren: () => import('./shell/demo/demo.module').then((m) => m.DemoModule),
  },
];

const routes: Routes = [
  {
    path: '',
    canActivate: mapToCanActivate([PlatformReadyGuard]),
    children: [
      {
        path: 'intro',
        loadChildren: () => import('./features/onboarding/intro/intro.module').then((m) => m.IntroPageModule),
      },
      {
        path: 'auth',
        canActivate: mapToCanActivate([HasOnboardedGuard]),
        children: [{ path: '', pathMatch: 'full', canActivate: [pinThenCollection], children: [] }],
      },
      {
        path: 'export-mnemonic',
        canActivate: requiresPin,
        loadChildren: () =>
          import('./features/custodial/connect-to-partner/export-mnemonic.module').then((m) => m.ExportMnemonicModule),
      },
      {
        path: 'import-custodial-mnemonic',
        canActivate: requiresPin,
        loadChildren: () =>
          import('./features/custodial/take-over/import-custodial-mnemonic.module').then(
            (m) => m.ImportCustodialMnemonicModule,
          ),
      },
      {
        path: '',
        canActivate: mapToCanActivate([FakeLoginGuard, UserAgreedAndOnboardedGuard]),
        children: app,
      },
    ],
  },
];

@NgModule({
  imports: [RouterModule.forRoot(routes, { preloadingStrategy: PreloadAfterFirstScreen, bindToComponentInputs: true })],
  exports: [RouterModule],
})
export class AppRoutingModule {
  constructor() {
    recoverIfFirstNavigationFails();
  }
}
