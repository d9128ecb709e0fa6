import type { MediaCarouselItem } from '../../../core/ui/kit/media/media-carousel-item';
import type { ProductSummary } from './product-summary';

/** Stub. */
export const getMediaCarouselItemFromCertificate = (_summary?: ProductSummary): MediaCarouselItem[] => [];
