import '@angular/compiler'; // libraries are only half compiled, and the bundler does not do the rest
import { HttpClient, provideHttpClient } from '@angular/common/http';
import { Component, inject, signal } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { IonApp } from '@ionic/angular/ion-app';
import { IonContent } from '@ionic/angular/ion-content';
import { provideIonicAngular } from '@ionic/angular/provide';
import { TranslateLoader, provideTranslateService, type TranslationObject } from '@ngx-translate/core';
import type { Network } from '@zerlin/deployment';
import { Zerlin, type CertificateSummary } from '@zerlin/zerlinjs';
import { LoaderComponent, StyleService } from '@zerlinprivate/wallet-shared-components/frame';
import { WalletActionButtonsComponent, WebWalletService } from '@zerlinprivate/wallet-shared-components/web-wallet';

/** A web page outside the app with the buttons for one certificate. Its address says which, and whose wallet it has. */
@Component({
  selector: 'web-wallet-page',
  imports: [IonApp, IonContent, LoaderComponent, WalletActionButtonsComponent],
  providers: [WebWalletService],
  template: `
    <ion-app>
      <ion-content class="ion-padding">
        <h1>{{ name() }}</h1>
        <lib-wallet-action-buttons [certificateSummary]="certificate()" />
        <p>{{ notes().join(', ') }}</p>
      </ion-content>
      <app-loader />
    </ion-app>
  `,
})
class WebWalletPage {
  private readonly webWallet = inject(WebWalletService);

  protected readonly certificate = signal<CertificateSummary | undefined>(undefined);
  protected readonly name = signal('');
  /** What the service has told the page. */
  protected readonly notes = signal<string[]>([]);

  constructor() {
    const bgColor = new URLSearchParams(location.search).get('modalColour');
    if (bgColor) inject(StyleService).initStyle({ modal: { bgColor } });
    const note = (text: string) => () => this.notes.update((notes) => [...notes, text]);
    this.webWallet.connectToWalletCallback = note('links a wallet');
    this.webWallet.goToWalletCallback = note('goes to the wallet');
    this.webWallet.loading.subscribe((isLoading) => note(isLoading ? 'requests' : 'has requested')());
    void this.open(Object.fromEntries(new URLSearchParams(location.search)));
  }

  private async open({ network, id = '', passphrase, phrase }: Record<string, string | undefined>): Promise<void> {
    const builder = await new Zerlin().init(network as Network);
    const wallet = phrase ? builder.fromMnemonic(phrase) : builder.fromRandomMnemonic();
    const certificate = await wallet.methods.getCertificate(Number(id), passphrase);
    const showModal = certificate.owner?.isOwner === true;
    Object.assign(this.webWallet, { wallet, certSummary: certificate, passphrase, showModal });
    this.name.set(String(certificate.content?.data?.['name']));
    this.certificate.set(certificate);
  }
}

void bootstrapApplication(WebWalletPage, {
  providers: [
    provideHttpClient(),
    provideIonicAngular({ useSetInputAPI: true, animated: false }),
    provideTranslateService({
      lang: 'en-US',
      loader: {
        provide: TranslateLoader,
        useFactory: (http: HttpClient): TranslateLoader => ({
          getTranslation: (code) => http.get<TranslationObject>(`assets/i18n/${code}.json`),
        }),
        deps: [HttpClient],
      },
    }),
  ],
});
