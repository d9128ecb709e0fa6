// A brand's name and pictures, for the first screen. The other entries would pull more into it.
export { FadeInDirective } from './common/fade-in.directive';
export { brandName, type BrandIdentity } from './display/brand';
export { defaultImages } from './display/default-images';
export { mediasOf } from './display/entries';
export { ImageProxyPipe } from './pipes/pipes';
