import { Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** Stands in the place of a model or video that could not be loaded. */
@Component({
  selector: 'lib-media-failure',
  imports: [TranslatePipe],
  host: { role: 'alert' },
  template: `{{ 'CertificateInfos.view.notLoaded' | translate }}`,
  styles: `
    @use '../look';

    :host {
      display: grid;
      place-items: center;
      width: 100%;
      height: 100%;
      padding: 24px;
      background: look.$tint;
      color: look.$muted;
      font-size: min(1rem, 7vw);
      text-align: center;
    }
  `,
})
export class MediaFailureComponent {}
