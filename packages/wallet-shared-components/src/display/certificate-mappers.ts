import type { CertificateSummary, ContentDocument } from '@zerlin/zerlinjs';
import { authenticityOf } from './authenticity';
import {
  brandImageLogo,
  brandLogoHeaderOrder,
  brandLogoHeaderReversedOrder,
  brandName,
  certificateBackgroundPictureOrder,
} from './brand';
import { brandLinkType } from './brand-link-types';
import { commonPlaceHolder, getAssetType, type CertificateDisplay } from './certificate-display';
import {
  fileAddressOf,
  firstOfType,
  isRecord,
  lineOf,
  linksOf,
  mediasOf,
  proseOf,
  recordsOf,
  textOf,
  transparencyItemsOf,
  typedValuesOf,
  type Media,
} from './entries';
import { Mapper } from './mapper';
import { schemaOf } from './schema';
import { shownIssuer } from './shown-issuer';

const itemBackgroundPictureOrder = ['itemBackgroundPicture'];

/** The placeholder for a certificate without content, and undefined for content of an unknown schema. */
export function certificateDisplayMapper(certificate?: CertificateSummary): CertificateDisplay | undefined {
  const schema = schemaOf(certificate);
  if (!certificate || schema === 'none') return structuredClone(commonPlaceHolder);
  if (schema === 'i18n') return new ZerlenI18nCertificateDisplayMapper().map(certificate);
  return schema === 'asset' ? new ZerlinAssetCertificateDisplayMapper().map(certificate) : undefined;
}

/** The URL of the certificate's own media in the most preferred role, or an empty text. */
const certificateImageLogo = ({ content }: CertificateSummary, picturesOrder: readonly string[]): string =>
  firstOfType(mediasOf(content?.data?.medias), picturesOrder)?.url ?? '';

/** The serial number of the most preferred type, or an empty text. */
const serialNumber = ({ content }: CertificateSummary, serialnumberType: readonly string[]): string =>
  firstOfType(typedValuesOf(content?.data?.['serialnumber']), serialnumberType)?.value ?? '';

/** Writes into the content that it is given. That is safe: the SDK caches a copy, and a second run changes nothing. */
class ZerlenI18nCertificateDisplayMapper extends Mapper<CertificateDisplay, [CertificateSummary]> {
  protected readonly placeholder = commonPlaceHolder;

  protected mapperImplementation(certificate: CertificateSummary): Partial<CertificateDisplay> {
    const content = certificate.content?.data ?? {};
    removeEmptyFields(content);
    numberMedias(content.medias);

    const links = linksOf(content.externalContents);
    const background = (order: readonly string[]) =>
      certificateImageLogo(certificate, order) || brandImageLogo(certificate.issuer?.identity, order);
    return {
      ...commonFields(certificate),
      ...splitMedias(mediasOf(content.medias)),
      links: links.filter(({ type }) => brandLinkType(type).legacy !== 'none'),
      transparency: firstOfType(links, ['transparency']),
      transparencyItems: transparencyItemsOf(content['transparencyItems']),
      fallbackClaim: firstOfType(links, ['fallbackClaim']),
      pgeneve: serialNumber(certificate, ['pgeneve']),
      swissmade: serialNumber(certificate, ['swissmade']),
      customAttributes: typedValuesOf(content['customAttributes']),
      itemBackgroundPicture: background(itemBackgroundPictureOrder),
      certificateBackgroundPicture: background(certificateBackgroundPictureOrder),
      assetType: 'digitalAsset',
    };
  }
}

class ZerlinAssetCertificateDisplayMapper extends Mapper<CertificateDisplay, [CertificateSummary]> {
  protected readonly placeholder = commonPlaceHolder;

  protected mapperImplementation(certificate: CertificateSummary): Partial<CertificateDisplay> {
    const content = certificate.content?.data ?? {};
    const identity = certificate.issuer?.identity;
    const pictures = [content['picture'], ...recordsOf(content['pictures']).map(({ src }) => src)];
    return {
      ...commonFields(certificate),
      pictures: pictures.flatMap((url) => fileAddressOf(url) || []),
      links: linksOf(content.externalContents),
      transparency: false,
      customAttributes: [],
      itemBackgroundPicture: brandImageLogo(identity, itemBackgroundPictureOrder),
      certificateBackgroundPicture: brandImageLogo(identity, certificateBackgroundPictureOrder),
      assetType: getAssetType(textOf(content['category'])),
    };
  }
}

function commonFields(certificate: CertificateSummary): Partial<CertificateDisplay> {
  const { content, owner, isRequestable } = certificate;
  const issuer = shownIssuer(certificate);
  const authenticity = authenticityOf(certificate);
  return {
    name: lineOf(content?.data?.['name']),
    model: lineOf(content?.data?.['model']),
    description: proseOf(content?.data?.['description']),
    serialNumber: typedValuesOf(content?.data?.['serialnumber']),
    brandName: brandName(issuer),
    brandLogoHeader: brandImageLogo(issuer, brandLogoHeaderOrder),
    brandLogoHeaderReversed: brandImageLogo(issuer, brandLogoHeaderReversedOrder),
    isOwner: owner?.isOwner,
    isRequestable: isRequestable === true && owner?.isOwner === false,
    isCertificateValid: authenticity === 'genuine',
    isUnchecked: authenticity === 'unknown',
    inError: false,
  };
}

function removeEmptyFields(content: ContentDocument): void {
  for (const [name, value] of Object.entries(content)) {
    if (!value) Reflect.deleteProperty(content, name);
  }
}

/** The passport interleaves the thumbnails of all kinds by `order`. Assets and these backgrounds have no thumbnail. */
function numberMedias(medias: unknown): void {
  if (!Array.isArray(medias)) return;
  medias.forEach((media: unknown, position) => {
    if (!isRecord(media)) return;
    const role = textOf(media['type']) ?? '';
    const isBackground = role === 'brandItemBackgroundPicture' || role === 'certificateBackgroundPicture';
    if (!isBackground && !/asset/i.test(role)) media['order'] = position + 1;
  });
}

function splitMedias(medias: Media[]): Partial<CertificateDisplay> {
  const ofKind = (kind: string) => medias.filter(({ mediaType }) => mediaType === kind);
  const unpaired = medias.filter(({ mediaType }) => mediaType !== '3dModel' && mediaType !== 'video');
  return {
    pictures: ofKind('picture').flatMap(({ type, url, order }) => (type === 'product' && url ? { url, order } : [])),
    medias: unpaired.filter(({ mediaType }) => mediaType !== 'picture'),
    otherMedias: unpaired.filter(({ type }) => type !== 'product'),
    threeDimensionalMedias: inPairs(ofKind('3dModel')).map(([preview, asset]) => ({ preview, asset })),
    videoMedias: inPairs(ofKind('video')).map(([preview, video]) => ({ preview, video })),
    arMedias: inPairs(ofKind('AR')).map(([first, asset]) => ({
      preview: first.type === 'ARPreview' ? first : undefined,
      asset,
    })),
  };
}

/** Issuers list each preview right before its file, so pairs go by position and not by role. */
const inPairs = (medias: Media[]): [Media, Media | undefined][] =>
  medias.flatMap((media, index) => (index % 2 ? [] : [[media, medias[index + 1]]]));
