import { Component, inject } from '@angular/core';
import type { ViewWillEnter } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { searchOutline } from 'ionicons/icons';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { BackHeaderComponent } from '../../../core/ui/back-header.component';

const filler =
  'Lorem ipsum dolor sit amet, consectetur adipiscing elit, sed do eiusmod tempor incididunt ut labore et dolore ' +
  'magna aliqua. Ut enim ad minim veniam, quis nostrud exercitation ullamco laboris nisi ut aliquip ex ea commodo.';

/** A placeholder: the questions are not written yet, the search finds nothing, and no page leads here. */
@Component({
  selector: 'app-faq',
  imports: [BackHeaderComponent, IonContent, IonIcon, TranslatePipe],
  template: `
    <app-back-header title="FAQ.title" />
    <ion-content class="ion-padding">
      <label>
        <ion-icon name="search-outline" aria-hidden="true" />
        <input type="search" [placeholder]="'FAQ.search' | translate" [attr.aria-label]="'FAQ.search' | translate" />
      </label>
      @for (entry of faqContents; track entry.question) {
        <section>
          <p>{{ entry.question }}</p>
          <p>{{ entry.content }}</p>
        </section>
      }
    </ion-content>
  `,
  styles: `
    label {
      display: flex;
      gap: 8px;
      align-items: center;
      padding: 0 16px;
      border-radius: 14px;
      background: #f1f1f1;
      font-size: min(1rem, 6vw);
    }

    input {
      flex: 1;
      min-width: 0;
      height: 48px;
      border: 0;
      background: none;
      font: inherit;
    }

    section {
      margin-top: 32px;
      font-size: min(1rem, 6vw);
      line-height: 1.45;
    }

    p {
      margin: 0 0 8px;
      color: var(--color-ink);
    }

    p + p {
      opacity: 0.7;
    }
  `,
})
export class FaqPage implements ViewWillEnter {
  private readonly eventLogger = inject(EventLoggerService);

  protected readonly faqContents = ['Question 1', 'Question 2', 'CGU'].map((question) => ({
    question,
    content: filler,
  }));

  constructor() {
    addIcons({ searchOutline });
  }

  ionViewWillEnter(): void {
    this.eventLogger.logScreen('faq');
  }
}
