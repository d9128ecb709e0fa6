import { provideHttpClient } from '@angular/common/http';
import { ErrorHandler, NgModule, provideBrowserGlobalErrorListeners } from '@angular/core';
import { BrowserModule } from '@angular/platform-browser';
import { RouteReuseStrategy } from '@angular/router';
import { IonApp, IonRouterOutlet, IonicRouteStrategy, provideIonicAngular } from '@ionic/angular';
import { provideTranslateService } from '@ngx-translate/core';
import { provideTranslateHttpLoader } from '@ngx-translate/http-loader';
import { LoaderComponent } from '@zerlinprivate/wallet-shared-components';
import { AppRoutingModule } from './app-routing.module';
import { AppComponent } from './app.component';
import { NetworkWatemarkComponent } from './components/network-watemark/network-watemark.component';
import { SentryErrorHandler } from './providers/sentry-error-handler/sentry-error-handler';

@NgModule({
  declarations: [AppComponent],
  imports: [BrowserModule, AppRoutingModule, LoaderComponent, NetworkWatemarkComponent, IonApp, IonRouterOutlet],
  providers: [
    provideBrowserGlobalErrorListeners(),
    provideHttpClient(),
    provideIonicAngular({ useSetInputAPI: true, swipeBackEnabled: false }),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    provideTranslateService({ loader: provideTranslateHttpLoader({ prefix: 'assets/i18n/', suffix: '.json' }) }),
    { provide: ErrorHandler, useExisting: SentryErrorHandler },
  ],
  bootstrap: [AppComponent],
})
export class AppModule {}
