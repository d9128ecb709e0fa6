import { Component, computed, inject, input, signal, type OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { FadeInDirective } from '../../common/fade-in.directive';
import { certificateDisplayMapper } from '../../display/certificate-mappers';
import { withTitle } from '../../display/entries';
import { ImageSourcePipe } from '../../pipes/pipes';
import { EventsListComponent } from '../history/events-list.component';
import type { TimelineItem } from '../history/timeline-card';
import type { LabelDescription } from '../label/label-modal.component';
import type { LogScreen } from '../log-screen';
import { ModalHeaderComponent } from '../modal-header.component';
import { fetchTransparency } from './fetch-transparency';

/** The transparency document that a certificate links to. */
@Component({
  selector: 'app-product-info-transparency',
  imports: [
    CustomizableModalWrapperComponent,
    EventsListComponent,
    FadeInDirective,
    ImageSourcePipe,
    IonButton,
    ModalHeaderComponent,
    TranslatePipe,
  ],
  templateUrl: './product-info-transparency.component.html',
  styleUrl: './transparency.scss',
})
export class ProductInfoTransparencyComponent implements OnInit {
  readonly jsonUrl = input.required<string>();
  /** The host's own way to read the document. */
  readonly fetchDocument = input<(url: string) => Promise<TimelineItem[]>>();
  readonly certificate = input<CertificateSummary>();
  readonly logScreen = input.required<LogScreen>();
  /** Shows the page behind an entry. */
  readonly onClickViewMore =
    input.required<(page: { labelOverride: LabelDescription; labelTitle?: string }) => unknown>();

  private readonly heading = inject(TranslateService).instant('CertificateTransparency.transparency') as string;
  protected readonly brandLogoHeader = computed(() => certificateDisplayMapper(this.certificate())?.brandLogoHeader);
  protected readonly events = signal<TimelineItem[] | undefined>(undefined);
  protected readonly hasFailed = signal(false);

  ngOnInit(): void {
    void this.load();
  }

  protected async load(): Promise<void> {
    this.hasFailed.set(false);
    try {
      const fetchDocument = this.fetchDocument() ?? fetchTransparency;
      const entries = await fetchDocument(this.jsonUrl());
      this.events.set(entries.map((entry) => withTitle({ ...entry, avatar: entry.avatar || 'no' }, this.heading)));
      this.logScreen()('product-info-transparency', {});
    } catch (error) {
      console.warn('The transparency document was not read', error);
      this.hasFailed.set(true);
    }
  }

  protected clickViewMore(index: number): void {
    const { title, detail } = this.events()![index]!;
    if (detail?.htmlPage)
      this.onClickViewMore()({ labelOverride: { description: detail.htmlPage }, labelTitle: title });
  }
}
