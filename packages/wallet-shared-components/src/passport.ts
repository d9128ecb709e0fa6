export { CertificateCardComponent } from './passport/certificate-card/certificate-card.component';
export { AddressFormComponent } from './passport/footers/address-form.component';
export { CallToActionComponent } from './passport/footers/call-to-action.component';
export { ClaimSwiperComponent } from './passport/footers/claim-swiper.component';
export { SlideToEndDirective } from './passport/footers/slide-to-end.directive';
export { PlayerComponent } from './passport/media/player.component';
export { extractYoutubeId, getYoutubeEmbedUrl, getYoutubeMedia, getYoutubeThumbnail } from './passport/media/youtube';
export { ProductViewComponent, type PassportLabel } from './passport/product-view.component';
export { QrCodeComponent } from './passport/qr-code.component';
