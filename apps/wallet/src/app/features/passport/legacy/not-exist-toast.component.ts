import { Component, inject, signal, type OnDestroy } from '@angular/core';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';

const id = 'certificate-not-exist';

/**
 * Says that a certificate's content can't be read, by a toast over a backdrop. The backdrop outlives the toast, and a tap
 * on it closes both.
 */
@Component({
  selector: 'app-not-exist-toast',
  template: '',
  styles: `
    :host {
      position: absolute;
      z-index: 2;
      inset: 0;
      background: rgb(0 0 0 / 20%);
    }
  `,
  host: { '[hidden]': '!showBackdrop()', '(click)': 'close()' },
})
export class NotExistToastComponent implements OnDestroy {
  private readonly toaster = inject(ToasterService);

  protected readonly showBackdrop = signal(true);

  constructor() {
    const message = 'CertificateInfos.notExist';
    this.toaster.show({ id, message, duration: 5000, color: 'danger', position: 'middle', cssClass: 'e2e-toaster' });
  }

  ngOnDestroy(): void {
    this.close();
  }

  protected close(): void {
    this.showBackdrop.set(false);
    this.toaster.dismiss(id);
  }
}
