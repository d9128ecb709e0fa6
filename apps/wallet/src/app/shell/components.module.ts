import { NgModule } from '@angular/core';
import { QrCodeComponent } from '@zerlinprivate/wallet-shared-components/passport';
import { BackHeaderComponent } from '../core/ui/back-header.component';
import { ActionButtonComponent } from '../core/ui/kit/action-button.component';
import { ButtonComponent } from '../core/ui/kit/button.component';
import { ChainIconComponent } from '../core/ui/kit/chain-icon.component';
import { ClaimSliderComponent } from '../core/ui/kit/claim/claim-slider.component';
import { NftStatusComponent } from '../core/ui/kit/claim/nft-status.component';
import { CopyIconComponent } from '../core/ui/kit/copy-icon.component';
import { IconComponent } from '../core/ui/kit/icon.component';
import { ListItemComponent } from '../core/ui/kit/list/list-item.component';
import { ListComponent } from '../core/ui/kit/list/list.component';
import { ArMediaComponent } from '../core/ui/kit/media/ar-media.component';
import { MediaCarouselFullscreenComponent } from '../core/ui/kit/media/media-carousel-fullscreen.component';
import { MediaCarouselComponent } from '../core/ui/kit/media/media-carousel.component';
import { PictureMediaFullscreenComponent } from '../core/ui/kit/media/picture-media-fullscreen.component';
import { PictureMediaComponent } from '../core/ui/kit/media/picture-media.component';
import { ThreeDimensionsMediaComponent } from '../core/ui/kit/media/three-dimensions-media.component';
import { VideoMediaComponent } from '../core/ui/kit/media/video-media.component';
import { YoutubeMediaComponent } from '../core/ui/kit/media/youtube-media.component';
import { DescriptionModalComponent } from '../core/ui/kit/page/description-modal.component';
import { DescriptionComponent } from '../core/ui/kit/page/description.component';
import { EmptyStateComponent } from '../core/ui/kit/page/empty-state.component';
import { HeaderAltComponent } from '../core/ui/kit/page/header-alt.component';
import { HeaderComponent } from '../core/ui/kit/page/header.component';
import { NFTCardComponent } from '../core/ui/kit/page/nft-card.component';
import { TitleComponent } from '../core/ui/kit/page/title.component';
import { ModalCancelButtonComponent } from '../core/ui/kit/sheet/modal-cancel-button.component';
import { ModalFooterComponent } from '../core/ui/kit/sheet/modal-footer.component';
import { ModalScrollableContentComponent } from '../core/ui/kit/sheet/modal-scrollable-content.component';
import { SheetComponent } from '../core/ui/kit/sheet/sheet.component';
import { ModalHeaderComponent } from '../core/ui/modal-header/modal-header.component';
import { PageHeaderForBrandComponent } from '../core/ui/page-header-for-brand.component';
import { ChosenWordsComponent } from '../features/unlock/enter-words/chosen-words.component';
import { ImportPopoverComponent } from '../features/backup/restore-cloud/import-popover.component';
import { PoapErrorModalComponent } from '../features/badges/poap-error-modal.component';
import { BrandListLegacyComponent } from '../features/collection/brand-list/brand-list-legacy.component';
import { BrandListNewComponent } from '../features/collection/brand-list/brand-list-new.component';
import { CollectionItemComponent } from '../features/collection/brand-list/collection-item.component';
import { BrandNftListComponent } from '../features/collection/brand-nft-list/brand-nft-list.component';
import { BrandProductListLegacyPage } from '../features/collection/brand-product-list/brand-product-list-legacy.page';
import { BrandProductListNewPage } from '../features/collection/brand-product-list/brand-product-list-new.page';
import { PoapNftListLegacyComponent } from '../features/collection/poap-nft-list/poap-nft-list-legacy.component';
import { PoapNftListNewComponent } from '../features/collection/poap-nft-list/poap-nft-list-new.component';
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
import { NotificationItemComponent } from '../features/messages/list/notification-item.component';
import { NotiOptionComponent } from '../features/messages/senders/noti-option.component';
import { OptInOutModalComponent } from '../features/messages/senders/opt-in-out-modal.component';
import { ChatLegacyComponent } from '../features/messages/thread/chat-legacy.component';
import { ChatNewComponent } from '../features/messages/thread/chat-new.component';
import { MessageItemComponent } from '../features/messages/thread/message-item.component';
import { PrivacyPolicyPopover } from '../features/onboarding/consent/privacy-policy-popover.component';
import { OnBoardingModalComponent } from '../features/onboarding/tour/on-boarding-modal.component';
import { OnboardingSliderItemComponent } from '../features/onboarding/tour/onboarding-slider-item.component';
import { OnboardingSliderComponent } from '../features/onboarding/tour/onboarding-slider.component';
import { DeletePassportComponent } from '../features/passport/delete-passport/delete-passport.component';
import { LandingDetailComponent } from '../features/passport/landing/landing-detail.component';
import { ProductDetailLegacyComponent } from '../features/passport/legacy/product-detail-legacy.component';
import { PoapDetailPage } from '../features/passport/poap-detail/poap-detail.page';
import { HistoryDetailsModalComponent } from '../features/passport/redesign/history/history-details-modal.component';
import { HistoryModalComponent } from '../features/passport/redesign/history/history-modal.component';
import { ProductDetailNewComponent } from '../features/passport/redesign/product-detail-new.component';
import { BrandAuthenticityModalComponent } from '../features/passport/redesign/sheets/brand-authenticity-modal.component';
import { BrandModalComponent } from '../features/passport/redesign/sheets/brand-modal.component';
import { ClaimCongratsModalComponent } from '../features/passport/redesign/sheets/claim-congrats-modal.component';
import { TransparencyDetailsModalComponent } from '../features/passport/redesign/sheets/transparency-details-modal.component';
import { TransparencyModalComponent } from '../features/passport/redesign/sheets/transparency-modal.component';
import { TransferAddressModalComponent } from '../features/passport/redesign/transfer/transfer-address-modal.component';
import { TransferChoiceModalComponent } from '../features/passport/redesign/transfer/transfer-choice-modal.component';
import { TransferProofModalComponent } from '../features/passport/redesign/transfer/transfer-proof-modal.component';
import { NetworkWatemarkComponent } from './network-watemark/network-watemark.component';

const components = [
  ActionButtonComponent,
  ArMediaComponent,
  BackHeaderComponent,
  BrandAuthenticityModalComponent,
  BrandListLegacyComponent,
  BrandListNewComponent,
  BrandModalComponent,
  BrandNftListComponent,
  BrandProductListLegacyPage,
  BrandProductListNewPage,
  ButtonComponent,
  ChainIconComponent,
  ChatLegacyComponent,
  ChatNewComponent,
  ChosenWordsComponent,
  ClaimCongratsModalComponent,
  ClaimSliderComponent,
  CollectionItemComponent,
  ConnectToWebsiteModalComponent,
  CopyIconComponent,
  DeletePassportComponent,
  DescriptionComponent,
  DescriptionModalComponent,
  EmptyStateComponent,
  ExportMnemonicComponent,
  HeaderAltComponent,
  HeaderComponent,
  HistoryDetailsModalComponent,
  HistoryModalComponent,
  IconComponent,
  ImportPopoverComponent,
  LandingDetailComponent,
  ListComponent,
  ListItemComponent,
  MediaCarouselComponent,
  MediaCarouselFullscreenComponent,
  MessageItemComponent,
  ModalCancelButtonComponent,
  ModalFooterComponent,
  ModalHeaderComponent,
  ModalListWithIconComponent,
  ModalScrollableContentComponent,
  NFTCardComponent,
  NetworkWatemarkComponent,
  NftStatusComponent,
  NotiOptionComponent,
  NotificationItemComponent,
  OnBoardingModalComponent,
  OnboardingSliderComponent,
  OnboardingSliderItemComponent,
  OptInOutModalComponent,
  PageHeaderForBrandComponent,
  PictureMediaComponent,
  PictureMediaFullscreenComponent,
  PoapDetailPage,
  PoapErrorModalComponent,
  PoapNftListLegacyComponent,
  PoapNftListNewComponent,
  PrivacyPolicyPopover,
  ProductDetailLegacyComponent,
  ProductDetailNewComponent,
  QrCodeComponent,
  ScanCompatibleModalComponent,
  SessionProposalModalComponent,
  SheetComponent,
  ThreeDimensionsMediaComponent,
  TitleComponent,
  TransferAddressModalComponent,
  TransferChoiceModalComponent,
  TransferProofModalComponent,
  TransparencyDetailsModalComponent,
  TransparencyModalComponent,
  VideoMediaComponent,
  WalletConnectedModalComponent,
  WalletConnectionLoaderComponent,
  WalletErrorModalComponent,
  WalletSignMessageModalComponent,
  WalletSuccessModalComponent,
  WalletSwitchChainModalComponent,
  WalletTransactionModalComponent,
  YoutubeMediaComponent,
];

/** Bundles the reusable components. Pages import the single components, which keeps their chunks small. */
@NgModule({ imports: components, exports: components })
export class ComponentsModule {}
