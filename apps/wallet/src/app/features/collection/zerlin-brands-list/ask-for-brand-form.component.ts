import { Component, inject, output } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { DialogRef, LoaderService, ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent } from '@zerlinprivate/wallet-shared-components/modal-header';
import { singleFlight } from '../../../core/helpers/single-flight';
import { messageOfFailure } from '../../../core/platform/failures';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { ZerlinApiService } from '../zerlin-api.service';

/** Takes the name of a brand and sends it to the maker. */
@Component({
  selector: 'app-ask-for-brand-form',
  imports: [IonButton, ModalHeaderComponent, ReactiveFormsModule, TranslatePipe],
  templateUrl: './ask-for-brand-form.component.html',
  styleUrl: './ask-for-brand.scss',
})
export class AskForBrandFormComponent {
  /** The brand's name, once the maker has it. */
  readonly saved = output<string>();

  private readonly dialog = new DialogRef();
  private readonly api = inject(ZerlinApiService);
  private readonly eventLogger = inject(EventLoggerService);
  private readonly loader = inject(LoaderService);
  private readonly toaster = inject(ToasterService);
  private readonly translate = inject(TranslateService);

  private readonly brand = new FormControl('', { nonNullable: true, validators: [Validators.required] });
  protected readonly form = new FormGroup({ brand: this.brand });

  constructor() {
    this.eventLogger.logScreen('ask-for-brand-form');
  }

  protected get lacksBrand(): boolean {
    return this.brand.invalid && this.brand.touched;
  }

  protected readonly submit = singleFlight(async () => {
    this.eventLogger.logEvent('ask-for-brand-form_submit');
    this.form.markAllAsTouched();
    const { value: brand, valid } = this.brand;
    if (!valid) return;
    try {
      await this.dialog.during(() => this.loader.during(() => this.api.askForNewBrand(brand)));
      this.eventLogger.logEvent('ask-for-brand-form_submit_success');
      this.saved.emit(brand);
    } catch (error) {
      console.warn('The brand was not asked for', error);
      this.eventLogger.logEvent('ask-for-brand-form_submit_error');
      this.toaster.alert({
        header: 'ZerlinBrandsList.error.title',
        message: messageOfFailure(error, 'ZerlinBrandsList.error.message'),
        buttons: [this.translate.instant('ZerlinBrandsList.error.button') as string],
      });
    }
  });
}
