import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { BrandTextComponent } from '../../common/brand-text.component';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import { PictureComponent } from '../../passport/media/picture.component';
import { ModalHeaderComponent } from '../modal-header.component';

export interface LabelDescription {
  title?: string;
  /** The address of a picture. */
  icon?: string;
  /** A translation key or HTML. */
  description?: string;
}

/** What a label of the brand means, or the page behind an entry of a transparency document. */
@Component({
  selector: 'app-label-modal',
  imports: [
    BrandTextComponent,
    CustomizableModalWrapperComponent,
    ModalHeaderComponent,
    PictureComponent,
    TranslatePipe,
  ],
  template: `
    <lib-customizable-modal-wrapper>
      <lib-modal-header [heading]="name() || ('CertificateInfos.description' | translate)" [isForScreenReader]="true" />
      @if (shown(); as label) {
        <div class="content">
          @if (label.icon; as icon) {
            <lib-picture [url]="icon" />
          }
          <lib-brand-text [text]="label.description ?? ''" (openLink)="openBrowser()?.($event)" />
        </div>
      }
    </lib-customizable-modal-wrapper>
  `,
  styleUrl: './label-modal.component.scss',
})
export class LabelModalComponent {
  readonly label = input<LabelDescription>();
  /** Shown in place of `label`. */
  readonly labelOverride = input<LabelDescription>();
  /** For screen readers. */
  readonly labelTitle = input<string>();
  /** Accepted, but not shown. */
  readonly labelName = input<string>();
  /** Opens the links in the description. */
  readonly openBrowser = input<(url: string) => unknown>();

  protected readonly shown = computed(() => this.labelOverride() ?? this.label());
  protected readonly name = computed(() => this.labelTitle() ?? this.shown()?.title);
}
