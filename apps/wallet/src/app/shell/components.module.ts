import { NgModule } from '@angular/core';
import { BackHeaderComponent } from '../core/ui/back-header.component';
import { ModalHeaderComponent } from '../core/ui/modal-header/modal-header.component';
import { PageHeaderForBrandComponent } from '../core/ui/page-header-for-brand.component';
import { ChosenWordsComponent } from '../features/backup/chosen-words/chosen-words.component';
import { ImportPopoverComponent } from '../features/backup/restore-cloud/import-popover.component';
import { PoapErrorModalComponent } from '../features/badges/poap-error-modal.component';
import { BrandNftListComponent } from '../features/collection/brand-nft-list/brand-nft-list.component';
import { ExportMnemonicComponent } from '../features/custodial/share-with-brand/export-mnemonic.component';
import { ConnectToWebsiteModalComponent } from '../features/dapps/modals/connect-to-website-modal.component';
import { ModalListWithIconComponent } from '../features/dapps/modals/modal-list-with-icon.component';
import { ScanCompatibleModalComponent } from '../features/dapps/modals/scan-compatible-modal.component';
import { SessionProposalModalComponent } from '../features/dapps/modals/session-proposal-modal.component';
import { WalletConnectedModalComponent } from '../features/dapps/modals/wallet-connected-modal.component';
import { WalletConnectionLoaderComponent } from '../features/dapps/modals/wallet-connection-loader.component';
import { WalletErrorModalComponent } from '../features/dapps/modals/wallet-error-modal.component';
import { WalletSignMessageModalComponent } from '../features/dapps/modals/wallet-sign-message-modal.component';
import { WalletSuccessModalComponent } from '../features/dapps/modals/wallet-success-modal.component';
import { WalletSwitchChainModalComponent } from '../features/dapps/modals/wallet-switch-chain-modal.component';
import { WalletTransactionModalComponent } from '../features/dapps/modals/wallet-transaction-modal.component';
import { NotiOptionComponent } from '../features/messages/senders/noti-option.component';
import { PrivacyPolicyPopover } from '../features/onboarding/consent/privacy-policy-popover.component';
import { OnboardingSliderItemComponent } from '../features/onboarding/tour/onboarding-slider-item.component';
import { OnboardingSliderComponent } from '../features/onboarding/tour/onboarding-slider.component';
import { DeletePassportComponent } from '../features/passport/delete-passport/delete-passport.component';
import { NetworkWatemarkComponent } from './network-watemark/network-watemark.component';

const components = [
  BackHeaderComponent,
  BrandNftListComponent,
  ChosenWordsComponent,
  ConnectToWebsiteModalComponent,
  DeletePassportComponent,
  ExportMnemonicComponent,
  ImportPopoverComponent,
  ModalHeaderComponent,
  ModalListWithIconComponent,
  NetworkWatemarkComponent,
  NotiOptionComponent,
  OnboardingSliderComponent,
  OnboardingSliderItemComponent,
  PageHeaderForBrandComponent,
  PoapErrorModalComponent,
  PrivacyPolicyPopover,
  ScanCompatibleModalComponent,
  SessionProposalModalComponent,
  WalletConnectedModalComponent,
  WalletConnectionLoaderComponent,
  WalletErrorModalComponent,
  WalletSignMessageModalComponent,
  WalletSuccessModalComponent,
  WalletSwitchChainModalComponent,
  WalletTransactionModalComponent,
];

/** Bundles the reusable components. Pages import the single components, which keeps their chunks small. */
@NgModule({ imports: components, exports: components })
export class ComponentsModule {}
