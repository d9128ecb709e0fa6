import { NgModule, inject } from '@angular/core';
import { RouterModule, mapToCanActivate, type CanLoadFn, type Route, type Routes } from '@angular/router';
import { DeferDeeplinkGuard } from './guards/defer-deeplink.guard';
import { FakeLoginGuard } from './guards/fake-login.guard';
import { HasOnboardedGuard } from './guards/has-onboarded.guard';
import { IsAuthGuard } from './guards/is-auth.guard';
import { IsNotPWAGuard } from './guards/is-not-pwa.guard';
import { IsPWAAndSwitchNetworkGuard } from './guards/is-pwa-and-switch-network.guard';
import { LandingPathIsNotEmptyGuard } from './guards/landing-path-is-not-empty.guard';
import { PlatformReadyGuard } from './guards/platform-ready.guard';
import { SkipPWAGuard } from './guards/skip-pwa.guard';
import { UserAgreedAndOnboardedGuard } from './guards/user-agreed-and-onboarded.guard';
import { PreloadAfterFirstScreen } from './helpers/first-screen';

const isOwner = mapToCanActivate([IsAuthGuard]);

// Not `canMatch`: a refusal there would go on to the landing routes.
const opensInApp: CanLoadFn = (route) => inject(DeferDeeplinkGuard).canLoad(route);

const loadChat: Route['loadChildren'] = () => import('./pages/main/chat/chat.module').then((m) => m.ChatPageModule);
const loadProductDetail: Route['loadChildren'] = () =>
  import('./pages/main/product-detail/product-detail.module').then((m) => m.ProductDetailPageModule);

/** The pages of the app. */
const app: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'tab/brand-list' },
  {
    path: 'digit-print',
    loadChildren: () => import('./pages/digit-print/digit-print.module').then((m) => m.DigitPrintPageModule),
  },
  { path: 'face-id', loadChildren: () => import('./pages/face-id/face-id.module').then((m) => m.FaceIdPageModule) },
  { path: 'tab', loadChildren: () => import('./pages/main/tab/tab.module').then((m) => m.TabPageModule) },
  {
    path: 'backup-viewer',
    canActivate: isOwner,
    loadChildren: () => import('./pages/main/backup-viewer/backup-viewer.module').then((m) => m.BackupViewerPageModule),
  },
  {
    path: 'backup-words',
    canActivate: isOwner,
    loadChildren: () =>
      import('./pages/main/backup-viewer1/backup-viewer1.module').then((m) => m.BackupViewer1PageModule),
  },
  {
    path: 'backup-sort',
    canActivate: isOwner,
    loadChildren: () =>
      import('./pages/main/backup-viewer2/backup-viewer2.module').then((m) => m.BackupViewer2PageModule),
  },
  {
    path: 'backup-import',
    canActivate: isOwner,
    loadChildren: () => import('./pages/main/backup-import/backup-import.module').then((m) => m.BackupImportPageModule),
  },
  {
    path: 'home-backup',
    canActivate: isOwner,
    loadChildren: () => import('./pages/main/home-backup/home-backup.module').then((m) => m.HomeBackupPageModule),
  },
  {
    path: 'home-import',
    canActivate: isOwner,
    loadChildren: () => import('./pages/main/home-import/home-import.module').then((m) => m.HomeImportPageModule),
  },
  { path: 'notification/:network/:certificateId', loadChildren: loadChat },
  { path: 'chat', loadChildren: loadChat },
  { path: 'faq', loadChildren: () => import('./pages/main/faq/faq.module').then((m) => m.FaqPageModule) },
  {
    path: 'setting',
    loadChildren: () => import('./pages/main/setting/setting.module').then((m) => m.SettingPageModule),
  },
  {
    path: 'brand-page/:brandId',
    loadChildren: () => import('./pages/main/brand-page/brand-page.module').then((m) => m.BrandPageModule),
  },
  {
    path: 'share-photo',
    loadChildren: () => import('./pages/main/share-photo/share-photo.module').then((m) => m.SharePhotoPageModule),
  },
  {
    path: 'test/import-encrypted-mnemonic',
    canActivate: isOwner, // it shows a recovery phrase
    loadChildren: () =>
      import('./pages/import-encrypted-mnemonic/import-encrypted-mnemonic.module').then(
        (m) => m.ImportEncryptedMnemonicModule,
      ),
  },
  { path: 'demo', loadChildren: () => import('./pages/demo/demo.module').then((m) => m.DemoModule) },
];

/** What the web edition shows: the certificate whose link was opened. */
const landing: Routes = [
  {
    path: ':certificateIdAndpassphrase',
    canActivate: mapToCanActivate([SkipPWAGuard]),
    loadChildren: loadProductDetail,
  },
  {
    path: ':method/:certificateIdAndpassphrase',
    canActivate: mapToCanActivate([SkipPWAGuard]),
    loadChildren: loadProductDetail,
  },
];

// One table for both editions; the guards tell them apart.
const routes: Routes = [
  {
    path: '',
    canActivate: mapToCanActivate([PlatformReadyGuard, LandingPathIsNotEmptyGuard]),
    children: [
      {
        path: 'intro',
        canActivate: mapToCanActivate([IsNotPWAGuard]),
        loadChildren: () => import('./pages/intro/intro.module').then((m) => m.IntroPageModule),
      },
      {
        path: 'auth',
        canActivate: mapToCanActivate([IsNotPWAGuard, HasOnboardedGuard]),
        loadChildren: () => import('./pages/auth/auth.module').then((m) => m.AuthPageModule),
      },
      {
        path: 'export-mnemonic',
        canLoad: [opensInApp],
        canActivate: isOwner,
        data: { title: 'ExportMnemonics.deepLink.title', description: 'ExportMnemonics.deepLink.description' },
        loadChildren: () =>
          import('./pages/main/export-mnemonic/export-mnemonic.module').then((m) => m.ExportMnemonicModule),
      },
      {
        path: 'import-custodial-mnemonic',
        canLoad: [opensInApp],
        canActivate: isOwner,
        data: {
          title: 'ImportCustodialMmnemonic.deeplink.title',
          description: 'ImportCustodialMmnemonic.deeplink.description',
        },
        loadChildren: () =>
          import('./pages/import-custodial-mnemonic/import-custodial-mnemonic.module').then(
            (m) => m.ImportCustodialMnemonicModule,
          ),
      },
      {
        path: '',
        canActivate: mapToCanActivate([IsNotPWAGuard, FakeLoginGuard, UserAgreedAndOnboardedGuard]),
        children: app,
      },
      { path: '', canActivate: mapToCanActivate([IsPWAAndSwitchNetworkGuard]), children: landing },
    ],
  },
];

@NgModule({
  imports: [RouterModule.forRoot(routes, { preloadingStrategy: PreloadAfterFirstScreen, bindToComponentInputs: true })],
  exports: [RouterModule],
})
export class AppRoutingModule {}
