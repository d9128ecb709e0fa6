/*
 * Keeps a signal for each document that says whether its box is ticked, and derives from them
 * whether the user may go on. Agreeing stores the consent and then closes the dialog, which
 * releases the code that waits for it.
 */
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { environment } from '../../../../environments/environment';
import { UserService } from '../../../core/account/user.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';

/** Asks the user to agree to the terms and the privacy policy. It can't be closed otherwise. */
@Component({
  selector: 'app-privacy-policy-popover',
  imports: [IonButton, IonCheckbox, TranslatePipe],
  templateUrl: './privacy-policy-popover.component.html',
  styleUrl: './privacy-policy-popover.component.scss',
})
export class PrivacyPolicyPopover {
  readonly dialog = new DialogRef();

  private readonly user = inject(UserService);

  /**
   * Each text is a translation key. The ticks live in this instance, so a reopened dialog starts
   * with both at false.
   */
  protected readonly documents = [
    { text: 'PrivacyPolicy.termOfUse', url: environment.userAgreementsLink.default, agreed: signal(false) },
    { text: 'PrivacyPolicy.privacyPolicies', url: environment.privacyPoliciesLink.default, agreed: signal(false) },
  ];

  constructor() {
    inject(EventLoggerService).logScreen('privacy-policy');
  }

  /**
   * Calls the signals, so a template that uses it follows the ticks. It stops at the first false,
   * which is enough to track, as the result can't change before that signal does.
   */
  protected allAgreed(): boolean {
    return this.documents.every(({ agreed }) => agreed());
  }

  async agree(): Promise<void> {
    // Set before the close, so that whoever waits for the dialog already finds the consent.
    this.user.hasAgreePrivacyPolicy.set(true);
    await this.dialog.close();
  }
}
