import { Component, DestroyRef, ElementRef, afterNextRender, inject, input, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { DialogRef, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { addIcons } from 'ionicons';
import { close } from 'ionicons/icons';
import { environment } from '../../../../environments/environment';
import { ContactFormEmbed } from './contact-form-embed';
import { whiteLabelsMap } from './white-labels';

const loadTimeout = 100_000;

/** With `isHubspotFormLoaded`, the form could not be shown, and the user needs another way to write. */
export type ContactAnswer = { dismissed: true } | { isHubspotFormLoaded: false };

/** The maker's contact form. Its hidden fields tell the support which wallet and phone it is about. */
@Component({
  selector: 'app-contact-modal',
  imports: [IonButton, IonButtons, IonContent, IonHeader, IonIcon, IonSpinner, IonTitle, IonToolbar, TranslatePipe],
  host: { '(window:message)': 'onMessage($event)' },
  template: `
    <ion-header class="ion-no-border">
      <ion-toolbar>
        <ion-title class="absolute-title">
          <h1>{{ 'Settings.contactUs' | translate }}</h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'ProductVerifiedDetails.close' | translate" (click)="dismissModal()">
            <ion-icon slot="icon-only" name="close" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content class="ion-padding">
      @if (!isHubspotFormLoaded()) {
        <ion-spinner name="crescent" [attr.aria-label]="'Loader.loading' | translate" />
      }
      <div #form id="hubspotForm"></div>
    </ion-content>
  `,
  styles: `
    ion-spinner {
      display: block;
      margin: 30vh auto 0;
    }
  `,
})
export class ContactModal {
  readonly walletAddress = input('');
  readonly appVersionCode = input('');
  readonly appBuildNumber = input('');
  readonly smartphoneModel = input('');

  readonly dialog = new DialogRef<ContactAnswer>();

  private readonly embed = inject(ContactFormEmbed);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);
  private readonly container = viewChild.required<ElementRef<HTMLElement>>('form');
  private loadCheck?: ReturnType<typeof setTimeout>;
  private isClosed = false;

  protected readonly isHubspotFormLoaded = signal(false);

  constructor() {
    addIcons({ close });
    afterNextRender(() => void this.createHubspotForm());
    inject(DestroyRef).onDestroy(() => this.stop());
  }

  protected dismissModal(): void {
    this.close({ dismissed: true });
  }

  protected onMessage({ data, source }: MessageEvent): void {
    const { type, eventName } = (data ?? {}) as { type?: unknown; eventName?: unknown };
    // Other frames of the app can post messages too.
    if (type !== 'hsFormCallback' || (source !== window && source !== this.frame()?.contentWindow)) return;
    if (eventName === 'onFormReady') this.onFormReady();
    if (eventName === 'onFormSubmitted') this.onFormSubmitted();
  }

  private async createHubspotForm(): Promise<void> {
    this.loadCheck = setTimeout(() => this.checkFormLoadingState(), loadTimeout);
    try {
      const { forms } = await this.embed.load();
      if (this.isClosed) return;
      const language = this.translate.currentLang() === 'fr-FR' ? 'fr-FR' : 'en-US';
      forms.create({ ...environment.hubspotForms[language] });
    } catch (error) {
      console.warn('The contact form could not be shown', error);
      this.close({ isHubspotFormLoaded: false });
    }
  }

  private checkFormLoadingState(): void {
    if (this.container().nativeElement.hasChildNodes()) this.isHubspotFormLoaded.set(true);
    else this.close({ isHubspotFormLoaded: false });
  }

  private onFormReady(): void {
    this.isHubspotFormLoaded.set(true);
    const values = {
      'TICKET.wallet_address': this.walletAddress(),
      'TICKET.app_usefd': whiteLabelsMap.get(environment.name) ?? '',
      'TICKET.appversioncode': this.appVersionCode(),
      'TICKET.appbuildnmbr': this.appBuildNumber(),
      'TICKET.smartphone_model': this.smartphoneModel(),
    };
    for (const [name, value] of Object.entries(values)) {
      const field = this.frame()?.contentDocument?.querySelector<HTMLInputElement>(`input[name="${name}"]`);
      if (field) field.value = value;
    }
  }

  private onFormSubmitted(): void {
    this.close({ dismissed: true });
    this.toaster.show({ message: 'Settings.contactToast', position: 'top', duration: 2000 });
  }

  /** The embed numbers its frames, so the id changes with each opening. */
  private frame(): HTMLIFrameElement | null {
    return this.container().nativeElement.querySelector('iframe');
  }

  private close(answer: ContactAnswer): void {
    if (this.isClosed) return;
    this.stop();
    void this.dialog.close(answer);
  }

  private stop(): void {
    this.isClosed = true;
    clearTimeout(this.loadCheck);
  }
}
