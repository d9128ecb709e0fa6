import { Component, input, type OnInit } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { CustomizableModalWrapperComponent } from '../../common/customizable-modal-wrapper.component';
import type { ExternalContent } from '../../display/entries';
import { PlayerComponent } from '../../passport/media/player.component';
import type { LogScreen } from '../log-screen';
import { ModalHeaderComponent } from '../modal-header.component';

/** Plays the video behind a link of the type "youtube". */
@Component({
  selector: 'app-product-info-youtube',
  imports: [CustomizableModalWrapperComponent, ModalHeaderComponent, PlayerComponent, TranslatePipe],
  template: `
    <lib-customizable-modal-wrapper>
      <lib-modal-header [heading]="link().title || ('CertificateInfos.view.video' | translate)" />
      <lib-player [url]="link().url" mediaType="youtube" />
    </lib-customizable-modal-wrapper>
  `,
  styleUrl: './product-info-youtube.component.scss',
})
export class ProductInfoYoutubeComponent implements OnInit {
  readonly link = input.required<ExternalContent>();
  readonly logScreen = input.required<LogScreen>();

  ngOnInit(): void {
    this.logScreen()('product-info-youtube', { link: this.link().title });
  }
}
