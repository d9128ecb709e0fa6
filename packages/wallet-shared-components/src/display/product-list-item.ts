import type { CertificateSummary, ZerlinTokenId } from '@zerlin/zerlinjs';
import { brandImageLogo, brandLogoHeaderOrder, brandName } from './brand';
import { defaultImages } from './default-images';
import { fileAddressOf, firstOfType, lineOf, mediasOf, proseOf, type Media } from './entries';
import { Mapper } from './mapper';
import { schemaOf } from './schema';

/** One tile in the list of a brand's products. */
export interface ProductListItem {
  name: string;
  description: string;
  brandName: string;
  brandLogo: string;
  /** The tile's background. */
  imgurl: string;
  /** The product itself, laid over the background. */
  cornerPicture?: string;
  certificateId: ZerlinTokenId | string;
  /** Scanned only, and not owned. */
  scanned: boolean;
}

/** Hand out copies only: hosts write into the records that they get. */
export const productListPlaceholder: Readonly<ProductListItem> = {
  name: 'item name is missing',
  description: 'description is missing',
  brandName: 'missing brand name',
  brandLogo: defaultImages.logoBlack,
  imgurl: defaultImages.tileBackground,
  certificateId: '0',
  scanned: false,
};

export const tileBackgroundOrder = ['brandItemBackgroundPicture'] as const;

/** The placeholder, with its id "0", for a certificate without content; undefined for content of an unknown schema. */
export function productListDisplayMapper(certificate: CertificateSummary): ProductListItem | undefined {
  const schema = schemaOf(certificate);
  if (schema === 'none') return { ...productListPlaceholder };
  if (schema === 'i18n') return new ZerlinI18nProductListDisplayMapper().map(certificate);
  return schema === 'asset' ? new ZerlinAssetProductListDisplayMapper().map(certificate) : undefined;
}

class ZerlinAssetProductListDisplayMapper extends Mapper<ProductListItem, [CertificateSummary]> {
  protected readonly placeholder = productListPlaceholder;

  protected mapperImplementation(certificate: CertificateSummary): Partial<ProductListItem> {
    return {
      ...commonFields(certificate),
      imgurl: brandImageLogo(certificate.issuer?.identity, tileBackgroundOrder),
      cornerPicture: fileAddressOf(certificate.content?.data?.['picture']),
    };
  }
}

class ZerlinI18nProductListDisplayMapper extends Mapper<ProductListItem, [CertificateSummary]> {
  protected readonly placeholder = productListPlaceholder;

  protected mapperImplementation(certificate: CertificateSummary): Partial<ProductListItem> {
    return { ...commonFields(certificate), ...tilePictures(certificate) };
  }
}

function commonFields({ certificateId, content, issuer }: CertificateSummary): Partial<ProductListItem> {
  return {
    name: lineOf(content?.data?.['name']),
    description: proseOf(content?.data?.['description']),
    brandName: brandName(issuer?.identity),
    brandLogo: brandImageLogo(issuer?.identity, brandLogoHeaderOrder),
    certificateId,
    scanned: false,
  };
}

function tilePictures({ content, issuer }: CertificateSummary): Partial<ProductListItem> {
  // Without any list of media the tile takes the placeholder, even if the issuer has a background.
  if (!Array.isArray(content?.data?.medias)) return { imgurl: undefined };

  const medias = mediasOf(content.data.medias);
  const wholeTile = firstOfType(medias, tileBackgroundOrder);
  if (wholeTile) return { imgurl: wholeTile.url };
  return { imgurl: brandImageLogo(issuer?.identity, tileBackgroundOrder), cornerPicture: cornerMedia(medias)?.url };
}

/** The earliest of three candidates. Once any media is of the kind "picture", only those compete. */
function cornerMedia(medias: Media[]): Media | undefined {
  const pictures = medias.filter(({ mediaType }) => mediaType === 'picture');
  const candidates = [
    firstOfType(medias, ['3dModelPreview']),
    firstOfType(pictures, ['product']),
    firstOfType(medias, ['videoPreview']),
  ];
  return (pictures.length ? pictures : medias).find((media) => candidates.includes(media));
}
