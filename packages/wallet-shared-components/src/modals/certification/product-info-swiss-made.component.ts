import { Component, inject, input, type OnInit } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { ColonPipe } from '../../pipes/colon.pipe';
import { ImageSourcePipe, SafeHtmlPipe } from '../../pipes/pipes';
import { EventsListComponent } from '../history/events-list.component';
import type { LogScreen } from '../log-screen';
import { ModalHeaderComponent } from '../modal-header.component';
import { certificationEntries } from './certification-entries';

/** What "Swiss made" means for a watch. */
@Component({
  selector: 'app-product-info-swissmade',
  imports: [
    ColonPipe,
    CustomizableModalWrapperComponent,
    EventsListComponent,
    ImageSourcePipe,
    ModalHeaderComponent,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  template: `
    <lib-customizable-modal-wrapper>
      <lib-modal-header heading="Swiss made" [isForScreenReader]="true" />
      <img class="mark" [src]="'assets/imgs/swiss-made06.svg' | imageSrc" alt="" />
      <p class="congrats" [innerHTML]="'SwissMade.congrats' | translate | safeHtml"></p>
      <p [innerHTML]="'SwissMade.oldest' | translate | safeHtml"></p>
      <p class="code">
        {{ 'SwissMade.UniqueAuthenticationCode' | translate | colon }}<br /><b>{{ swissmade() }}</b>
      </p>
      <app-events-list eventType="swissmade" [events]="events" [isSlide]="true" />
    </lib-customizable-modal-wrapper>
  `,
  styleUrl: './certification.scss',
})
export class ProductInfoSwissMadeComponent implements OnInit {
  /** The code that the maker gave to this watch. */
  readonly swissmade = input<string>();
  readonly logScreen = input.required<LogScreen>();
  /** Accepted, like `onClickViewMore`, for hosts that pass it to all modals. Nothing here leads out of the app. */
  readonly openBrowser = input<(url: string) => unknown>();
  readonly onClickViewMore = input<(page: object) => unknown>();

  protected readonly events = certificationEntries(inject(TranslateService), 'SwissMade');

  ngOnInit(): void {
    this.logScreen()('product-info-swissmade', {});
  }
}
