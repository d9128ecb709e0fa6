export { ProductCertVerifiedComponent } from './modals/authenticity/product-cert-verified.component';
export { CongratOnClaimModalComponent } from './modals/congratulation/congrat-on-claim-modal.component';
export { EventsListComponent, type EventAnswer } from './modals/history/events-list.component';
export { ProductInfoHistoryComponent } from './modals/history/product-info-history.component';
export { ClaimSwiperComponent } from './passport/footers/claim-swiper.component';
export { SlideToEndDirective } from './passport/footers/slide-to-end.directive';
export { extractYoutubeId, getYoutubeEmbedUrl, getYoutubeMedia, getYoutubeThumbnail } from './passport/media/youtube';
export { ProductViewComponent, type PassportLabel } from './passport/product-view.component';
export { QrCodeComponent } from './passport/qr-code.component';
