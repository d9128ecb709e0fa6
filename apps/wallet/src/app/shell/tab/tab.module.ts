import { NgModule } from '@angular/core';
import { RouterModule, mapToCanActivate, type Route, type Routes } from '@angular/router';
import { behindFlip } from '../../core/platform/behind-flip';
import { loadLook } from '../../core/platform/load-look';
import { IsMonoBrand } from '../../features/collection/is-mono-brand.guard';
import { TabPage } from './tab.page';

const loadProductDetail: Route['loadChildren'] = () =>
  import('../../features/passport/product-detail/product-detail.module').then((m) => m.ProductDetailPageModule);
const loadPoapDetail: Route['loadChildren'] = () =>
  import('../../features/passport/poap-detail/poap-detail.module').then((m) => m.PoapDetailPageModule);

const certificate = 'product-detail/:network/:certificateId';
const certificateOfLink = `${certificate}/:passphrase/:method`;

// Each child is a tab with a stack of pages of its own.
const tabs: Routes = [
  {
    path: 'brand-list',
    children: [
      {
        path: '',
        pathMatch: 'full',
        canActivate: mapToCanActivate([IsMonoBrand]),
        loadChildren: () =>
          import('../../features/collection/brand-list/brand-list.module').then((m) => m.BrandListModule),
      },
      {
        path: 'poap-nft-list',
        loadChildren: () =>
          import('../../features/collection/poap-nft-list/poap-nft-list.module').then((m) => m.PoapNftListPageModule),
      },
      { path: 'poap-detail/:tokenId', loadChildren: loadPoapDetail },
      { path: 'poap-detail/qr-hash/:qrHash', loadChildren: loadPoapDetail },
      {
        path: 'brand-product-list/:brandId',
        loadChildren: () =>
          import('../../features/collection/brand-product-list/brand-product-list.module').then(
            (m) => m.BrandProductListModule,
          ),
      },
      {
        // Must come first: the routes below would match "notification" as a network.
        path: 'product-detail/notification/:network/:certificateId',
        loadChildren: () => import('../../features/messages/thread/chat.module').then((m) => m.ChatPageModule),
      },
      { path: certificate, loadChildren: loadProductDetail },
      { path: certificateOfLink, loadChildren: loadProductDetail },
      {
        path: 'brand-page/:brandId',
        loadChildren: () =>
          import('../../features/collection/brand-page/brand-page.module').then((m) => m.BrandPageModule),
      },
      {
        path: `${certificate}/myCertificate`,
        loadChildren: () =>
          import('../../features/passport/certificate-card/certificate-card.module').then(
            (m) => m.CertificateCardModule,
          ),
      },
      { path: 'pending/:network/:pendingCertificateIdOrUrl', loadChildren: loadProductDetail },
    ],
  },
  {
    path: 'scan-full-page',
    children: [
      {
        path: '',
        pathMatch: 'full',
        loadChildren: () => import('../../features/scan/full-screen/scan-v2.module').then((m) => m.ScanV2PageModule),
      },
      { path: certificate, loadChildren: loadProductDetail },
      { path: certificateOfLink, loadChildren: loadProductDetail },
    ],
  },
  {
    path: 'scan',
    children: [
      {
        path: '',
        pathMatch: 'full',
        loadChildren: () => import('../../features/scan/legacy/scan.module').then((m) => m.ScanPageModule),
      },
      { path: certificate, loadChildren: loadProductDetail },
      { path: certificateOfLink, loadChildren: loadProductDetail },
    ],
  },
  {
    path: 'exchange',
    canMatch: [behindFlip('exchange')],
    loadChildren: () => import('../../features/dapps/exchange/exchange.module').then((m) => m.ExchangePageModule),
  },
  {
    path: 'scan-zozid',
    canMatch: [behindFlip('zozid')],
    children: [
      {
        path: '',
        pathMatch: 'full',
        loadChildren: () => import('../../features/scan/image/scan-zozid.module').then((m) => m.ScanZozidPageModule),
      },
      { path: certificate, loadChildren: loadProductDetail },
    ],
  },
  {
    path: 'brands',
    canMatch: [behindFlip('brandsList')],
    loadChildren: () =>
      import('../../features/collection/zerlin-brands-list/zerlin-brands-list.module').then(
        (m) => m.ZerlinBrandsListModule,
      ),
  },
  {
    path: 'noti',
    loadChildren: () => import('../../features/messages/list/noti.module').then((m) => m.NotiPageModule),
  },
  {
    path: 'setting',
    loadChildren: () => import('../../features/settings/overview/setting.module').then((m) => m.SettingPageModule),
  },
  // Redirects the rest into the collection: /tab/brand-page/1 becomes /tab/brand-list/brand-page/1.
  { path: '', pathMatch: 'prefix', redirectTo: 'brand-list' },
];

const loadNewTab = loadLook('newCollectionsList', () => import('./new-tab.component'));

@NgModule({
  imports: [
    TabPage,
    RouterModule.forChild([{ path: '', component: TabPage, canActivate: [loadNewTab], children: tabs }]),
  ],
})
export class TabPageModule {}
