// Sample records for the tests and previews of a host. The wallet itself does not use them.
import { deployment } from '@zerlin/deployment';
import type { CertificateSummary, IssuerSummary } from '@zerlin/zerlinjs';

const address = `0x${'1'.repeat(40)}`;
const imprint = `0x${'0'.repeat(64)}`;
const site = deployment.makerWebsite;

export const mockIdentity: IssuerSummary = {
  isIdentityVerified: true,
  isIdentityAuthentic: true,
  imprint,
  identity: { address, imprint, isAuthentic: true, isApproved: true, data: { name: 'brand name' } },
};

export const mockFactoryV2: CertificateSummary = {
  certificateId: '2',
  issuer: mockIdentity,
  owner: { address, publicKey: address, isOwner: true },
  content: {
    imprint,
    isAuthentic: true,
    isRawAuthentic: true,
    data: {
      $schema: `${deployment.services.schemas}/version1/ZerlinProductCertificate-i18n.json`,
      language: 'en-US',
      name: 'Meridian 36',
      sku: 'ME-36-GR',
      gtin: '7612345678900',
      brandInternalId: '36-412',
      category: 'accessory',
      subCategory: 'watch',
      serialnumber: [
        { type: 'serialnumber', value: 'HR-36-00412' },
        { type: 'casenumber', value: 'C 8817' },
        { type: 'movementnumber', value: 'M 20441' },
      ],
      description: 'An automatic watch of 36 mm with a small second.',
      subDescription: [{ type: 'service', title: 'Care', content: 'Have it serviced every five years.', order: 1 }],
      externalContents: [
        { type: 'website', title: 'About this watch', url: `${site}/meridian`, order: 1 },
        { type: 'website', title: 'Care and service', url: `${site}/care`, order: 2 },
      ],
      i18n: [{ language: 'fr-FR', description: 'Une montre automatique de 36 mm avec petite seconde.' }],
      msrp: [
        { msrp: '3200', currency: 'EUR', msrpCountry: 'FR' },
        { msrp: '3100', currency: 'CHF', msrpCountry: 'CH' },
      ],
      medias: [
        { mediaType: 'picture', type: 'product', url: `${site}/meridian/front.png`, order: 1 },
        { mediaType: 'picture', type: 'product', url: `${site}/meridian/back.png`, order: 2 },
      ],
      attributes: [{ type: 'color', value: 'green' }],
      materials: [{ material: 'steel', pourcentage: '92' }],
      size: [{ type: 'width', value: '36', unit: 'mm' }],
      manufacturingCountry: 'CH',
      facilityId: 'Le Locle',
      productCertification: [{ name: 'swissmade' }],
    },
  },
};

/** True when `record` has every field that the values of `model` name. Logs those that it lacks. */
export function mapperChecker(record: object, model: Record<string, string>): boolean {
  const missing = Object.values(model).filter((field) => Reflect.get(record, field) === undefined);
  for (const field of missing) console.warn('missing', field);
  return !missing.length;
}
