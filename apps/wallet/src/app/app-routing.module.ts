import { NgModule } from '@angular/core';
import { PreloadAllModules, RouterModule, type Routes } from '@angular/router';

const routes: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'tab/brand-list' },
  { path: 'auth', loadChildren: () => import('./pages/auth/auth.module').then((m) => m.AuthPageModule) },
  {
    path: 'digit-print',
    loadChildren: () => import('./pages/digit-print/digit-print.module').then((m) => m.DigitPrintPageModule),
  },
  { path: 'face-id', loadChildren: () => import('./pages/face-id/face-id.module').then((m) => m.FaceIdPageModule) },
  {
    path: 'tab/brand-list',
    loadChildren: () => import('./pages/main/brand-list/brand-list.module').then((m) => m.BrandListModule),
  },
];

@NgModule({
  imports: [RouterModule.forRoot(routes, { preloadingStrategy: PreloadAllModules, bindToComponentInputs: true })],
  exports: [RouterModule],
})
export class AppRoutingModule {}
