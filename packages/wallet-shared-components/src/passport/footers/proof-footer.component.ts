import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { ProofCheckResult } from '@zerlin/zerlinjs';
import dayjs from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat';
import { ColonPipe } from '../../pipes/colon.pipe';
import { CheckAnswerComponent } from '../check-answer.component';

/** The verdict on a proof of ownership. It says nothing about the product, so it has no mark of authenticity. */
@Component({
  selector: 'lib-proof-footer',
  imports: [CheckAnswerComponent, ColonPipe, TranslatePipe],
  template: `
    <lib-check-answer aria-hidden="true" [holds]="proof().isTrue" />
    <div>
      <b>{{ 'CertificateInfos.' + proof().code | translate }}</b>
      @if (created(); as date) {
        <small>{{ 'CertificateInfos.created' | translate | colon }}{{ date }}</small>
      }
    </div>
  `,
  styleUrl: './proof-footer.component.scss',
})
export class ProofFooterComponent {
  readonly proof = input.required<ProofCheckResult>();

  protected readonly created = computed(() => {
    const { timestamp = 0 } = this.proof();
    return timestamp > 0 ? dayjs(timestamp).format('LLL') : undefined;
  });

  constructor() {
    dayjs.extend(localizedFormat);
  }
}
