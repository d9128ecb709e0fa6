import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { ProofCheckResult } from '@zerlin/zerlinjs';
import dayjs from 'dayjs';
import localizedFormat from 'dayjs/plugin/localizedFormat';
import { ColonPipe } from '../../pipes/colon.pipe';
import { ImageSourcePipe } from '../../pipes/pipes';
import { markOf } from '../mark';

/** The verdict on a proof of ownership. */
@Component({
  selector: 'lib-proof-footer',
  imports: [ColonPipe, ImageSourcePipe, TranslatePipe],
  template: `
    <img [src]="mark() | imageSrc" alt="" />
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

  protected readonly mark = computed(() => markOf(this.proof().isTrue));
  protected readonly created = computed(() => {
    const { timestamp = 0 } = this.proof();
    return timestamp > 0 ? dayjs(timestamp).format('LLL') : undefined;
  });

  constructor() {
    dayjs.extend(localizedFormat);
  }
}
