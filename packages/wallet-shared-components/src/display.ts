// The display records and their mappers, without any component.
export {
  authenticityFailures,
  authenticityLabels,
  authenticityMarks,
  authenticityOf,
  authenticityTexts,
  brandAuthenticityOf,
  doubtOf,
  isCertificateValid,
  verdictOn,
  type Authenticity,
  type AuthenticityMarks,
  type Doubt,
} from './display/authenticity';
export { parseBadgeTime, type Badge } from './display/badge';
export {
  brandCompanyName,
  brandDescription,
  brandDisplayMapper,
  brandExternalContent,
  brandIdentity,
  brandImageLogo,
  brandName,
  brandSocialmedia,
  type BrandDisplay,
  type BrandIdentity,
} from './display/brand';
export { actsForOwner, brandLinkType, provesOwnership } from './display/brand-link-types';
export {
  pictureUrl,
  type AssetPair,
  type AssetType,
  type CertificateDisplay,
  type Picture,
  type VideoPair,
} from './display/certificate-display';
export { certificateDisplayMapper } from './display/certificate-mappers';
export { claimedText } from './display/claimed-text';
export { defaultImages } from './display/default-images';
export { DisplayMapperService } from './display/display-mapper.service';
export {
  doubtfulProseOf,
  fileAddressOf,
  lineOf,
  linksOf,
  mediasOf,
  proseOf,
  recordsOf,
  textOf,
  transparencyItemsOf,
  typedValuesOf,
  withTitle,
  type ExternalContent,
  type Media,
  type TransparencyItem,
  type TypedValue,
} from './display/entries';
export {
  answerIn,
  completedBy,
  eventContent,
  eventDisplayMapper,
  isTransfer,
  isUnread,
  selectHistoryEvents,
  type Answer,
  type CertificateHistory,
  type EventDisplay,
  type HistoryEvent,
} from './display/event-display';
export { mapEnrichedNotification, type NotificationEnrichment } from './display/notification';
export type { ProductListItem } from './display/product-list-item';
export { productNameOf } from './display/product-name';
export { schemaOf } from './display/schema';
export { shownIssuer } from './display/shown-issuer';
export { labelledSerialNumbers } from './passport/serial-numbers';
