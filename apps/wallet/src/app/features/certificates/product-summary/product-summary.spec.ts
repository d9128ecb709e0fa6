import { deployment } from '@zerlin/deployment';
import type { CertificateSummary, IssuerSummary } from '@zerlin/zerlinjs';
import type { Authenticity } from '@zerlinprivate/wallet-shared-components/display';
import { expect, it } from 'vitest';
import { authenticityOfProduct, certificateSummaryMapper } from './product-summary';

const certificate = (data?: object, more: object = {}) =>
  ({ certificateId: '7', content: { data, isAuthentic: true, isRawAuthentic: true }, ...more }) as CertificateSummary;
const issuedBy = (identity: object) => certificate({}, { issuer: { identity } });

it('a certificate of which only the id is known has no claims about it', () => {
  expect(certificateSummaryMapper({ certificateId: '7' })).toEqual({
    id: '7',
    name: 'item name is missing',
    description: null,
    model: null,
    medias: [],
    isPassport: false,
    isOwner: null,
    isRequestable: undefined,
    externalContents: [],
    transparencyItems: [],
    serialNumber: null,
    isContentAuthentic: undefined,
    identity: null,
  });
});

it.each([
  ['Digital Asset', false],
  ['digital asset', true],
  [undefined, true],
])('with the sub-category %s, a certificate stands for a physical product: %s', (subCategory, isPassport) => {
  expect(certificateSummaryMapper(certificate({ subCategory })).isPassport).toBe(isPassport);
});

const medias = [{ type: 'product', mediaType: 'picture', url: 'media.png' }];
const asset = { $schema: `${deployment.services.schemas}/version1/ZerlinAsset.json`, picture: 'main.png' };

it.each([
  ['its media', { medias }, ['media.png']],
  ['its media when the older list is empty', { pictures: [], medias }, ['media.png']],
  ['only the older list', { pictures: [{ src: 'a.png' }, { src: 5 }, { src: 'b.png' }], medias }, ['a.png', 'b.png']],
  ['an asset’s main picture once', { ...asset, pictures: [{ src: 'main.png' }] }, ['main.png']],
  ['no main picture that the imprint does not cover', { picture: 'forged.png', medias }, ['media.png']],
  ['nothing of a wrong type', { medias: 'media.png', pictures: {} }, []],
])('a certificate shows %s', (_, data, urls) => {
  const summary = certificateSummaryMapper(certificate(data));

  expect(summary.medias.map(({ url }) => url)).toEqual(urls);
  expect(summary.medias.every(({ type }) => type === 'product')).toBe(true);
});

it.each([
  ['both header logos', ['brandLogoHeader', 'brandLogoHeaderReversed'], 'brandLogoHeader', 'brandLogoHeaderReversed'],
  ['a dark header logo', ['brandLogoHeader'], 'brandLogoHeader', 'brandLogoHeader'],
  ['no logo', [], '', '/assets/imgs/default-images/Brand_Logo_Header_White_V1.png'],
])('a brand with %s', (_, types, brandLogoHeader, brandLogoHeaderReversed) => {
  const pictures = types.map((type) => ({ type, url: type }));

  const { identity } = certificateSummaryMapper(issuedBy({ data: { pictures } }));

  expect(identity).toMatchObject({ brandLogoHeader, brandLogoHeaderReversed });
});

it.each<[string, Partial<IssuerSummary> | undefined, Authenticity]>([
  ['all checks passed', {}, 'genuine'],
  ['the issuer is not approved', { isIdentityVerified: false }, 'notGenuine'],
  ['the identity was altered', { isIdentityAuthentic: false }, 'notGenuine'],
  ['the issuer was not read', undefined, 'unknown'],
])('a product whose content is unaltered: %s', (_, checks, authenticity) => {
  const issuer = checks && { identity: {}, isIdentityAuthentic: true, isIdentityVerified: true, ...checks };

  expect(authenticityOfProduct(certificateSummaryMapper(certificate({}, { issuer })))).toBe(authenticity);
});
