import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';

/** A spinner with a message. Whoever opens it closes it. */
@Component({
  selector: 'app-wallet-connection-loader',
  imports: [TranslatePipe],
  template: `
    <div class="spinner"></div>
    <h2>{{ message() | translate }}</h2>
  `,
  styleUrl: './wallet-connection-loader.component.scss',
})
export class WalletConnectionLoaderComponent {
  /** A translation key or the text itself. */
  readonly message = input('WalletConnect.connection.connecting');

  readonly dialog = new DialogRef<boolean>();
}
