import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { checkmarkCircle } from 'ionicons/icons';

/** Each text is a translation key or the text itself. */
export interface ModalHeaderConfig {
  logo?: string;
  title?: string;
  /**
   * The site or app that is asking. `verbatim` shows a label that a stranger wrote, even if it is a translation key.
   * `name` is what the app calls itself, and stands in quotation marks.
   */
  subtitle?: { label: string; verified: boolean; verbatim?: boolean; name?: string };
  description?: string;
}

/** A modal's header: logo, title, and the site or app that is asking. */
@Component({
  selector: 'app-modal-header',
  imports: [IonIcon, TranslatePipe],
  templateUrl: './modal-header.component.html',
  styleUrl: './modal-header.component.scss',
  host: { '[class.column]': 'columnDisplay()' },
})
export class ModalHeaderComponent {
  readonly config = input<ModalHeaderConfig>();
  /** The logo above the texts, or at their left. */
  readonly columnDisplay = input(true);

  constructor() {
    addIcons({ checkmarkCircle });
  }
}
