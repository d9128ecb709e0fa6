import { NgModule } from '@angular/core';
import { RouterModule, type Route, type Routes } from '@angular/router';
import { TabPage } from './tab.page';

const loadProductDetail: Route['loadChildren'] = () =>
  import('../product-detail/product-detail.module').then((m) => m.ProductDetailPageModule);
const loadPoapDetail: Route['loadChildren'] = () =>
  import('../poap-detail/poap-detail.module').then((m) => m.PoapDetailPageModule);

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
        loadChildren: () => import('../brand-list/brand-list.module').then((m) => m.BrandListModule),
      },
      {
        path: 'poap-nft-list',
        loadChildren: () => import('../poap-nft-list/poap-nft-list.module').then((m) => m.PoapNftListPageModule),
      },
      { path: 'poap-detail/:tokenId', loadChildren: loadPoapDetail },
      { path: 'poap-detail/qr-hash/:qrHash', loadChildren: loadPoapDetail },
      {
        path: 'brand-product-list/:brandId',
        loadChildren: () =>
          import('../brand-product-list/brand-product-list.module').then((m) => m.BrandProductListModule),
      },
      {
        path: 'product-detail/notification/:network/:certificateId', // before the others, which take any word for a network
        loadChildren: () => import('../chat/chat.module').then((m) => m.ChatPageModule),
      },
      { path: certificate, loadChildren: loadProductDetail },
      { path: certificateOfLink, loadChildren: loadProductDetail },
      {
        path: 'brand-page/:brandId',
        loadChildren: () => import('../brand-page/brand-page.module').then((m) => m.BrandPageModule),
      },
      {
        path: `${certificate}/myCertificate`,
        loadChildren: () => import('../certificate-card/certificate-card.module').then((m) => m.CertificateCardModule),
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
        loadChildren: () => import('../scan-v2/scan-v2.module').then((m) => m.ScanV2PageModule),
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
        loadChildren: () => import('../scan/scan.module').then((m) => m.ScanPageModule),
      },
      { path: certificate, loadChildren: loadProductDetail },
      { path: certificateOfLink, loadChildren: loadProductDetail },
    ],
  },
  {
    path: 'exchange',
    loadChildren: () => import('../exchange/exchange.module').then((m) => m.ExchangePageModule),
  },
  {
    path: 'scan-zozid',
    children: [
      {
        path: '',
        pathMatch: 'full',
        loadChildren: () => import('../scan-zozid/scan-zozid.module').then((m) => m.ScanZozidPageModule),
      },
      { path: certificate, loadChildren: loadProductDetail },
    ],
  },
  {
    path: 'brands',
    loadChildren: () => import('../zerlin-brands-list/zerlin-brands-list.module').then((m) => m.ZerlinBrandsListModule),
  },
  { path: 'noti', loadChildren: () => import('../noti/noti.module').then((m) => m.NotiPageModule) },
  { path: 'setting', loadChildren: () => import('../setting/setting.module').then((m) => m.SettingPageModule) },
  // Whatever is left is looked for in the collection: /tab/brand-page/1 leads to /tab/brand-list/brand-page/1.
  { path: '', pathMatch: 'prefix', redirectTo: 'brand-list' },
];

@NgModule({ imports: [TabPage, RouterModule.forChild([{ path: '', component: TabPage, children: tabs }])] })
export class TabPageModule {}
