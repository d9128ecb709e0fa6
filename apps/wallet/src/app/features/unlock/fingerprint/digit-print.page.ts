import { Component } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { environment } from '../../../../environments/environment';

/** Explains fingerprint unlocking. It does not start the prompt. */
@Component({
  selector: 'app-digit-print',
  imports: [IonContent, RouterLink, TranslatePipe],
  templateUrl: './digit-print.page.html',
  styleUrl: './digit-print.page.scss',
})
export class DigitPrintPage {
  protected readonly appName = environment.appDisplayName;
}
