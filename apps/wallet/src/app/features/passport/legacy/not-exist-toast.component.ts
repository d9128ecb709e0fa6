import { Component, inject, input, signal, type OnDestroy } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ToasterService } from '@zerlinprivate/wallet-shared-components/frame';
import { timer } from 'rxjs';

const id = 'certificate-not-exist';
const duration = 5000;

/** Says that a certificate's content can't be read, by a toast over a backdrop. A tap on the backdrop closes both. */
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
  /** The backdrop outlives the toast. */
  readonly staysUntilTapped = input(false);

  private readonly toaster = inject(ToasterService);

  protected readonly showBackdrop = signal(true);

  constructor() {
    const message = 'CertificateInfos.notExist';
    this.toaster.show({ id, message, duration, color: 'danger', position: 'middle', cssClass: 'e2e-toaster' });
    timer(duration)
      .pipe(takeUntilDestroyed())
      .subscribe(() => {
        if (!this.staysUntilTapped()) this.showBackdrop.set(false);
      });
  }

  ngOnDestroy(): void {
    this.close();
  }

  protected close(): void {
    this.showBackdrop.set(false);
    this.toaster.dismiss(id);
  }
}
