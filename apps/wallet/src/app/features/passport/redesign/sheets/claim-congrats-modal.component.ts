import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  input,
  viewChild,
  type OnInit,
} from '@angular/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { PictureComponent } from '@zerlinprivate/wallet-shared-components/passport';
import { AuthorDoubtComponent } from '@zerlinprivate/wallet-shared-components/tiles';
import { EventLoggerService } from '../../../../core/reporting/event-logger.service';
import { blackButton } from '../../../../core/ui/kit/black-button';
import { ButtonComponent } from '../../../../core/ui/kit/button.component';
import { playConfetti } from './confetti';

/** Congratulates the user on a claim. Open it with the classes `auto-height middle`. */
@Component({
  selector: 'app-claim-congrats-modal',
  imports: [AuthorDoubtComponent, ButtonComponent, PictureComponent],
  templateUrl: './claim-congrats-modal.component.html',
  styleUrl: './claim-congrats-modal.component.scss',
})
export class ClaimCongratsModalComponent implements OnInit {
  /** The texts are already translated. */
  readonly title = input.required<string>();
  readonly description = input.required<string>();
  readonly buttonLabel = input.required<string>();
  /** The product's picture and name. */
  readonly item = input.required<{ url?: string; legend: string }>();

  protected readonly button = computed(() => blackButton(this.buttonLabel()));

  readonly dialog = new DialogRef();

  private readonly eventLogger = inject(EventLoggerService);
  private readonly confetti = viewChild.required<ElementRef<HTMLElement>>('confetti');

  constructor() {
    afterRenderEffect((onCleanup) => {
      const layer = this.confetti().nativeElement;
      // Above the card. Browsers that know no popovers cut the confetti off there.
      // eslint-disable-next-line baseline-js/use-baseline -- called only if it exists
      layer.showPopover?.();
      onCleanup(playConfetti(layer));
    });
  }

  ngOnInit(): void {
    this.eventLogger.logScreen('CongratOnClaimModal');
  }

  protected async onCloseModal(): Promise<void> {
    this.eventLogger.logEvent('CongratOnClaimModal_close');
    await this.dialog.close();
  }
}
