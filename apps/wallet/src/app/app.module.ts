import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { ErrorHandler, NgModule, provideBrowserGlobalErrorListeners } from '@angular/core';
import { BrowserModule } from '@angular/platform-browser';
import { RouteReuseStrategy } from '@angular/router';
import { IonApp } from '@ionic/angular/ion-app';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { IonicRouteStrategy } from '@ionic/angular/ionic-route-strategy';
import { TranslateLoader, TranslateStore, provideTranslateService, type TranslationObject } from '@ngx-translate/core';
import { LoaderComponent, Reconnections } from '@zerlinprivate/wallet-shared-components/frame';
import { AppRoutingModule } from './app-routing.module';
import { AppComponent } from './app.component';
import { wantsLessMotion } from './core/helpers/reduced-motion';
import { reconnections } from './core/native/app-resume';
import { timeoutInterceptor } from './core/platform/requests';
import { SentryErrorHandler } from './core/reporting/sentry-error-handler';
import { provideFilmOpener } from './core/ui/film-opener';
import { ShortKeyTranslateStore } from './core/ui/short-key-translate-store';
import { NetworkWatemarkComponent } from './shell/network-watemark/network-watemark.component';
import { provideIonic } from './shell/provide-ionic';

/** Loads the translation table of a language. */
export const createTranslateLoader = (http: HttpClient): TranslateLoader => ({
  getTranslation: (code) => http.get<TranslationObject>(`assets/i18n/${code}.json`),
});

@NgModule({
  declarations: [AppComponent],
  imports: [BrowserModule, AppRoutingModule, LoaderComponent, NetworkWatemarkComponent, IonApp, IonRouterOutlet],
  providers: [
    provideBrowserGlobalErrorListeners(),
    provideHttpClient(withInterceptors([timeoutInterceptor])),
    provideIonic({
      useSetInputAPI: true,
      swipeBackEnabled: false,
      ...(wantsLessMotion() && { animated: false }),
    }),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    provideTranslateService({
      loader: { provide: TranslateLoader, useFactory: createTranslateLoader, deps: [HttpClient] },
      retry: { count: Infinity, delay: 1000 }, // without the table the app would show translation keys until it is restarted
    }),
    { provide: TranslateStore, useClass: ShortKeyTranslateStore },
    provideFilmOpener(),
    { provide: Reconnections, useFactory: reconnections },
    { provide: ErrorHandler, useExisting: SentryErrorHandler },
  ],
  bootstrap: [AppComponent],
})
export class AppModule {}
