import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  input,
  signal,
  type OnInit,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { deployment } from '@zerlin/deployment';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { close } from 'ionicons/icons';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { certificateDisplayMapper } from '../../display/certificate-mappers';
import { ColonPipe } from '../../pipes/colon.pipe';
import { ImageSourcePipe, SafeHtmlPipe } from '../../pipes/pipes';
import { EventsListComponent } from '../history/events-list.component';
import type { LogScreen } from '../log-screen';
import { ModalHeaderComponent } from '../modal-header.component';
import { certificationEntries } from './certification-entries';

/** What the Hallmark of Geneva means for a watch, with the code by which its authority knows the watch. */
@Component({
  selector: 'app-product-info-pgeneve',
  imports: [
    ColonPipe,
    CustomizableModalWrapperComponent,
    EventsListComponent,
    ImageSourcePipe,
    IonIcon,
    ModalHeaderComponent,
    SafeHtmlPipe,
    TranslatePipe,
  ],
  templateUrl: './product-info-pgeneve.component.html',
  styleUrls: ['./certification.scss', './product-info-pgeneve.component.scss'],
})
export class ProductInfoPGeneveComponent implements OnInit {
  readonly certificate = input.required<CertificateSummary>();
  /** The authority's code lookup. The code is appended to it. */
  readonly pgeneveUrl = input.required<string>();
  readonly openBrowser = input.required<(url: string) => unknown>();
  /** Accepted for hosts that pass it to all modals. None of the entries has a page of its own to view. */
  readonly onClickViewMore = input<(page: object) => unknown>();
  readonly logScreen = input.required<LogScreen>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  protected readonly authoritySite = `${deployment.services.hallmark}/en`;
  protected readonly icons = { close };
  protected readonly code = computed(() => certificateDisplayMapper(this.certificate())?.pgeneve ?? '');
  protected readonly codeLookup = computed(() => this.pgeneveUrl() + encodeURIComponent(this.code()));
  protected readonly events = certificationEntries(inject(TranslateService), 'PGeneve');
  /** Kept when the panel closes, so that it does not go blank while it moves out. */
  protected readonly panelIndex = signal<number | undefined>(undefined);
  protected readonly isPanelOpen = signal(false);

  ngOnInit(): void {
    this.logScreen()('product-info-pgeneve', {});
  }

  protected openPanel(index: number): void {
    this.panelIndex.set(index);
    this.movePanel(true, '.panel button');
  }

  protected closePanel(): void {
    this.movePanel(false, `.eventMain_${this.panelIndex()} button`);
  }

  /** What the panel covers is inert, and so is the closed panel: the focus has to follow. */
  private movePanel(isOpen: boolean, focusAt: string): void {
    this.isPanelOpen.set(isOpen);
    const focus = () => this.host.querySelector<HTMLElement>(focusAt)?.focus({ preventScroll: true });
    afterNextRender(focus, { injector: this.injector });
  }
}
