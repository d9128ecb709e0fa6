import { defaultImages } from './default-images';
import type { ExternalContent, Media, TransparencyItem, TypedValue } from './entries';

/** A purely digital item, or the twin of a physical product. */
export type AssetType = 'digitalAsset' | 'digitalTwin';

/** A product picture: a record under the i18n schema, a bare URL under the asset schema and for a badge. */
export type Picture = { url: string; order?: number } | string;

/** A 3D model or an AR asset, with its preview picture. Either half can be missing. */
export interface AssetPair {
  preview?: Media;
  asset?: Media;
}

export interface VideoPair {
  preview?: Media;
  video?: Media;
}

/** A certificate as the passport and its modals show it. The asset schema has none of the optional fields. */
export interface CertificateDisplay {
  name: string;
  model: string;
  /** May hold markup. */
  description: string;
  brandName: string;
  pictures: Picture[];
  /** Media of the other kinds than picture, 3D model and video: YouTube, AR … */
  medias?: Media[];
  /** Media in another role than "product", except 3D models and videos: backgrounds, the share overlay … */
  otherMedias?: Media[];
  threeDimensionalMedias?: AssetPair[];
  videoMedias?: VideoPair[];
  arMedias?: AssetPair[];
  links: ExternalContent[];
  transparency: ExternalContent | false;
  transparencyItems?: TransparencyItem[];
  /** Where to claim the product when the wallet can't. */
  fallbackClaim?: ExternalContent;
  serialNumber: TypedValue[];
  /** The number of the Geneva seal. */
  pgeneve?: string;
  swissmade?: string;
  customAttributes: TypedValue[];
  itemBackgroundPicture: string;
  certificateBackgroundPicture: string;
  brandLogoHeader: string;
  /** The light logo, for dark backgrounds. */
  brandLogoHeaderReversed: string;
  isOwner: boolean;
  /** It can be claimed, and the wallet does not own it yet. */
  isRequestable: boolean;
  isCertificateValid: boolean;
  /** It could not be checked: `isCertificateValid` is false, and no verdict. */
  isUnchecked: boolean;
  /** Nobody checks badges, so they get no verdict at all. */
  isBadge?: boolean;
  /** True for the placeholder: there was no content to map. */
  inError: boolean;
  assetType: AssetType;
}

/** Hand out copies only: hosts write into the records that they get. */
export const commonPlaceHolder: Readonly<CertificateDisplay> = {
  name: 'missing_name',
  model: '',
  description: '',
  brandName: '',
  pictures: [],
  medias: [],
  links: [],
  transparency: false,
  serialNumber: [{ type: 'regular' }],
  pgeneve: '',
  swissmade: '',
  customAttributes: [],
  itemBackgroundPicture: defaultImages.itemBackground,
  certificateBackgroundPicture: defaultImages.certificateBackground,
  brandLogoHeader: '',
  brandLogoHeaderReversed: `/${defaultImages.logoWhite}`,
  isOwner: false,
  isRequestable: false,
  isCertificateValid: false,
  isUnchecked: false,
  inError: true,
  assetType: 'digitalTwin',
};

export const getAssetType = (category?: string): AssetType =>
  category?.toLowerCase() === 'digital asset' ? 'digitalAsset' : 'digitalTwin';

/** The picture that represents a certificate. It can be a media of another kind, such as a YouTube video. */
export function getFirstPicture(display: CertificateDisplay): Picture | Media | undefined {
  const { pictures, medias, otherMedias, threeDimensionalMedias, arMedias, videoMedias } = display;
  const previews = [threeDimensionalMedias, arMedias, videoMedias].map((pairs) => pairs?.[0]?.preview);
  return [pictures[0], medias?.[0], otherMedias?.[0], ...previews].find(Boolean);
}

export const pictureUrl = (picture?: Picture | Media): string | undefined =>
  typeof picture === 'string' ? picture : picture?.url;
