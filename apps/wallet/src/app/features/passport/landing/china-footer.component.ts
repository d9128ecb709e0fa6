import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { EMPTY, catchError, defer } from 'rxjs';
import { environment } from '../../../../environments/environment';
import { ChinaService } from '../../../core/platform/china.service';

/** The registration that a web site must show to visitors in mainland China. Elsewhere it takes no room. */
@Component({
  selector: 'app-china-footer',
  template: `
    @if (isChina() && registration.number) {
      <a target="_blank" rel="noopener" [href]="registration.url">{{ registration.number }}</a>
    }
  `,
  styles: `
    :host {
      display: block;
      background: #000;
    }

    a {
      display: block;
      height: 20px;
      padding: 0 8px;
      color: #fff !important; /* the theme colours all links */
      font-size: 12px;
      line-height: 20px;
      text-align: end;
      text-decoration: none;
    }
  `,
})
export class ChinaFooterComponent {
  private readonly china = inject(ChinaService);

  protected readonly registration = environment.chinaRegistration;
  protected readonly isChina = toSignal(defer(() => this.china.showChinaFooter()).pipe(catchError(() => EMPTY)));
}
