export { ClaimSwiperComponent } from './passport/footers/claim-swiper.component';
export { SlideToEndDirective } from './passport/footers/slide-to-end.directive';
export { extractYoutubeId, getYoutubeEmbedUrl, getYoutubeMedia, getYoutubeThumbnail } from './passport/media/youtube';
export { ProductViewComponent, type PassportLabel } from './passport/product-view.component';
export { QrCodeComponent } from './passport/qr-code.component';
