// The parts of a passport. The whole one is in the entry `product-view`, so that the others need not load it.
export { BrandTextComponent } from './common/brand-text.component';
export { injectIsDisplayed } from './common/inject-is-displayed';
export { ImageRatioFullWidthDirective } from './common/image-ratio-full-width.directive';
export { onReconnection } from './common/reconnections';
export { CallToActionComponent } from './passport/footers/call-to-action.component';
export { ClaimSwiperComponent } from './passport/footers/claim-swiper.component';
export { SlideToEndDirective } from './passport/footers/slide-to-end.directive';
export { MediaFailureComponent } from './passport/media/media-failure.component';
export { MissingPartComponent } from './passport/media/missing-part.component';
export { PictureComponent } from './passport/media/picture.component';
export { PlayerComponent } from './passport/media/player.component';
export { extractYoutubeId, getYoutubeEmbedUrl, getYoutubeMedia, getYoutubeThumbnail } from './passport/media/youtube';
export { QrCodeComponent, loadQrCodes } from './passport/qr-code.component';
