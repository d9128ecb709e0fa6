import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { ImageSourcePipe } from '../../pipes/pipes';
import { ModalHeaderComponent } from '../modal-header.component';

/** Shows in three pictures how an item is resold. */
@Component({
  selector: 'app-product-info-resell',
  imports: [CustomizableModalWrapperComponent, ImageSourcePipe, ModalHeaderComponent, TranslatePipe],
  template: `
    <lib-customizable-modal-wrapper>
      <lib-modal-header [heading]="'CertificateInfos.resell' | translate" />
      <div>
        @for (step of [1, 2, 3]; track step) {
          <img [src]="'assets/imgs/img_resell' + step + '.svg' | imageSrc" alt="" />
        }
      </div>
    </lib-customizable-modal-wrapper>
  `,
  styleUrl: './product-info-resell.component.scss',
})
export class ProductInfoResellComponent {}
