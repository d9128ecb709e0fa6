import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** Stands in the place of a model or video that could not be loaded. */
@Component({
  selector: 'lib-media-failure',
  imports: [TranslatePipe],
  host: { role: 'alert' },
  template: `{{ 'CertificateInfos.view.notLoaded' | translate }}`,
  styleUrl: './media-failure.component.scss',
})
export class MediaFailureComponent {}
