import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { ColonPipe } from '../../pipes/colon.pipe';
import { ModalHeaderComponent } from '../modal-header.component';

const sample = {
  title: 'Meridian 36',
  description: 'An automatic watch with a small second',
  property: [
    { key: 'Calibre', value: 'M 20, automatic' },
    { key: 'Case', value: 'Recycled steel' },
    { key: 'Water resistance', value: '50 m' },
    { key: 'Diameter', value: '36 mm' },
    { key: 'Functions', value: 'Hours, minutes, small second' },
    { key: 'Hands', value: 'Polished steel' },
    { key: 'Movement', value: 'Mechanical' },
    { key: 'Components', value: '186' },
    { key: 'Vibrations per hour', value: '28 800' },
  ],
};

/** The data sheet of a sample watch, for a host that wants to show what one looks like. */
@Component({
  selector: 'app-product-info',
  imports: [ColonPipe, CustomizableModalWrapperComponent, ModalHeaderComponent, TranslatePipe],
  template: `
    <lib-customizable-modal-wrapper>
      <lib-modal-header [heading]="sample.title" [subtitle]="sample.description" />
      <h3>{{ 'CertificateInfos.description' | translate }}</h3>
      <p>{{ sample.description }}</p>
      <h3>{{ 'CertificateInfos.techDetail' | translate }}</h3>
      @for (each of sample.property; track each.key) {
        <p>{{ each.key | colon }}{{ each.value }}</p>
      }
    </lib-customizable-modal-wrapper>
  `,
  styleUrl: './product-info.component.scss',
})
export class ProductInfoComponent {
  protected readonly sample = sample;
}
