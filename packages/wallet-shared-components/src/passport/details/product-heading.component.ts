import { Component, computed, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { CertificateDisplay } from '../../display';
import { ImageSourcePipe } from '../../pipes/pipes';
import { markOf } from '../mark';
import { labelledSerialNumbers } from '../serial-numbers';

/** Which product this is: name, model, validity mark and serial numbers. */
@Component({
  selector: 'lib-product-heading',
  imports: [ImageSourcePipe, TranslatePipe],
  template: `
    <div class="heading">
      <div class="names">
        <h1 [class.long]="record().name.length > 32">{{ record().name }}</h1>
        @if (record().model) {
          <p>{{ record().model }}</p>
        }
      </div>
      @if (hasMark()) {
        @if (record().isUnchecked) {
          <button type="button" class="unchecked" (click)="explainMark.emit()">
            {{ 'CertificateInfos.view.notChecked' | translate }}
          </button>
        } @else {
          <button type="button" [class.invalid]="!isValid()" (click)="explainMark.emit()">
            <img [src]="mark() | imageSrc" alt="" />
            {{ (isValid() ? 'CertificateInfos.view.authentic' : 'CertificateInfos.view.notVerified') | translate }}
          </button>
        }
      } @else if (!isValid() && !record().isBadge) {
        <span class="verdict" [class.invalid]="!record().isUnchecked">
          {{ 'CertificateInfos.view.' + (record().isUnchecked ? 'notChecked' : 'notVerified') | translate }}
        </span>
      }
    </div>
    @if (serialNumbers().length) {
      <dl>
        @for (serial of serialNumbers(); track $index) {
          <div>
            <dt>{{ serial.label | translate }}</dt>
            <dd>{{ serial.value }}</dd>
          </div>
        }
      </dl>
    }
  `,
  styleUrl: './product-heading.component.scss',
})
export class ProductHeadingComponent {
  readonly record = input.required<CertificateDisplay>();
  /** Whether there are checks to explain. */
  readonly hasMark = input.required<boolean>();
  readonly explainMark = output();

  protected readonly isValid = computed(() => this.record().isCertificateValid);
  protected readonly mark = computed(() => markOf(this.isValid()));
  protected readonly serialNumbers = computed(() => labelledSerialNumbers(this.record()));
}
