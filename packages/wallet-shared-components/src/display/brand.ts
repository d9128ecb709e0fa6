import type { IdentitySummary } from '@zerlin/zerlinjs';
import { defaultImages } from './default-images';
import {
  firstOfType,
  lineOf,
  linksOf,
  mediasOf,
  proseOf,
  typedValuesOf,
  type ExternalContent,
  type TypedValue,
} from './entries';
import { Mapper } from './mapper';

/** An issuer as its tile and its page show it. */
export interface BrandDisplay {
  /** The picture of the brand's tile. */
  imgurl: string;
  /** How many of its certificates the wallet holds. */
  count: number;
  /** The placeholder is a translation key. */
  brandname: string;
  /** The identity's address. */
  brandId: string;
  /** May hold markup. The placeholder is a translation key. */
  brandDescription: string;
  brandlogo: string;
  /** The light logo, for dark backgrounds. */
  brandLogoHeaderReversed: string;
  brandBackgroundPicture: string;
  brandSocialmedia: TypedValue[];
  brandExternalContent: ExternalContent[];
  brandCompanyName: string;
  squareLogo: string;
}

/** The part of an identity that is shown. The issuer of badges has no more than this. */
export type BrandIdentity = Partial<Pick<IdentitySummary, 'address' | 'data'>>;

type Identity = BrandIdentity | null | undefined;

export const brandLogoHeaderOrder = ['brandLogoHeader'] as const;
export const brandLogoHeaderReversedOrder = ['brandLogoHeaderReversed', 'brandLogoHeader'] as const;
export const certificateBackgroundPictureOrder = ['certificateBackgroundPicture'] as const;

/** The URL of the identity's picture of the most preferred type, or an empty text. */
export const brandImageLogo = (identity: Identity, picturesOrder: readonly string[]): string =>
  firstOfType(mediasOf(identity?.data?.pictures), picturesOrder)?.url ?? '';

export const brandIdentity = (identity: Identity): string | undefined => identity?.address;

export const brandName = (identity: Identity): string | undefined => lineOf(identity?.data?.name);

export const brandDescription = (identity: Identity): string | undefined => proseOf(identity?.data?.description);

export const brandCompanyName = (identity: Identity): string | undefined => lineOf(identity?.data?.companyName);

export function brandSocialmedia(identity: Identity): TypedValue[] | undefined {
  const accounts = identity?.data?.socialmedia;
  return Array.isArray(accounts) ? typedValuesOf(accounts) : undefined;
}

export function brandExternalContent(identity: Identity): ExternalContent[] | undefined {
  const links = identity?.data?.externalContents;
  return Array.isArray(links) ? linksOf(links) : undefined;
}

export const brandDisplayMapper = (identity?: Identity, count = 0): BrandDisplay =>
  new ZerlinBrandDisplayMapper().map(identity, count);

class ZerlinBrandDisplayMapper extends Mapper<BrandDisplay, [Identity, number]> {
  protected readonly placeholder: BrandDisplay = {
    imgurl: defaultImages.brandCollection,
    count: 0,
    brandname: 'brand_list.brand_missing_name',
    brandId: '0',
    brandDescription: 'brand_list.brand_mission_description',
    brandlogo: defaultImages.logoBlack,
    brandLogoHeaderReversed: defaultImages.logoWhite,
    brandBackgroundPicture: defaultImages.brandBackground,
    brandSocialmedia: [],
    brandExternalContent: [],
    brandCompanyName: 'brand company name',
    squareLogo: defaultImages.logoSquare,
  };

  protected mapperImplementation(identity: Identity, count: number): Partial<BrandDisplay> {
    return {
      imgurl: brandImageLogo(identity, ['brandHomePicture']),
      count,
      brandname: brandName(identity),
      brandId: brandIdentity(identity),
      brandDescription: brandDescription(identity),
      brandlogo: brandImageLogo(identity, brandLogoHeaderOrder),
      brandLogoHeaderReversed: brandImageLogo(identity, ['brandLogoHeaderReversed']),
      brandBackgroundPicture: brandImageLogo(identity, ['brandBackgroundPicture']),
      brandSocialmedia: brandSocialmedia(identity),
      brandExternalContent: brandExternalContent(identity),
      brandCompanyName: brandCompanyName(identity),
      squareLogo: brandImageLogo(identity, ['brandLogoSquare']),
    };
  }
}
