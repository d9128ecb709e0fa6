// For a web page outside the app. No module provides the service: the page does.
export { WalletActionButtonsComponent } from './web-wallet/wallet-action-buttons.component';
export { WebWalletService } from './web-wallet/web-wallet.service';
