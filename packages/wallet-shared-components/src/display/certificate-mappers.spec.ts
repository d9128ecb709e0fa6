/*
 * Checks what the display mappers make of certificates, brands, tiles and messages, including
 * malformed documents. `certificate` builds a summary whose checks all pass, and the cases replace
 * single parts of it, so a changed result can be traced to that part. `display` maps such a
 * summary at once, while `media` and `pictures` build entries whose URLs tell where a shown
 * picture came from. The mappers write into the documents they get, so most cases build a fresh
 * one.
 */
import { deployment } from '@zerlin/deployment';
import type { CertificateSummary } from '@zerlin/zerlinjs';
import { describe, expect, it } from 'vitest';
import { brandDisplayMapper } from './brand';
import { commonPlaceHolder, getFirstPicture, pictureUrl } from './certificate-display';
import { certificateDisplayMapper } from './certificate-mappers';
import { defaultImages } from './default-images';
import { mapEnrichedNotification } from './notification';
import { productListDisplayMapper } from './product-list-item';
import { mapperChecker, mockFactoryV2, mockIdentity } from './samples';

/**
 * Relies on at least two trusted bases, the current one first; certificates under the earlier one
 * must still map.
 */
const [schemas, earlierSchemas] = deployment.trustedSchemas;
const i18nSchema = `${schemas}/version2/ZerlinProductCertificate-i18n.json`;
const assetSchema = `${schemas}/version1/ZerlinAsset.json`;

/** A genuine certificate. Its documents are untyped, as an issuer's are. */
function certificate(content: object, identity: object = {}): CertificateSummary {
  // `$schema` comes before the spread, so a case can replace it through `content`. The mock
  // identity's data is replaced as a whole, so none of its names or pictures show up in a result.
  return {
    certificateId: 7,
    content: { isAuthentic: true, isRawAuthentic: true, data: { $schema: i18nSchema, ...content } },
    issuer: { ...mockIdentity, identity: { ...mockIdentity.identity, data: { ...identity } } },
  };
}

/**
 * The assertion hides that an unknown schema gives no record, which is why the schema cases read
 * the result with `?.`.
 */
const display = (content: object, identity?: object) => certificateDisplayMapper(certificate(content, identity))!;
const media = (mediaType: string, type: string, url = type) => ({ mediaType, type, url });
/**
 * The prefix "brand " sets an issuer's picture apart from a certificate's own, whose URL defaults
 * to its bare type.
 */
const pictures = (...types: string[]) => ({ pictures: types.map((type) => ({ type, url: `brand ${type}` })) });

describe('a certificate', () => {
  // The version must match exactly, so "version10" isn't taken for a known one. A query after the
  // i18n address is accepted, but a bare "#" after the asset address is not.
  it.each([
    [i18nSchema, 'digitalAsset'],
    [`${i18nSchema}?v=3`, 'digitalAsset'],
    [i18nSchema.replace('version2', 'version10'), undefined],
    [assetSchema, 'digitalTwin'],
    [`${assetSchema}#`, undefined],
    [assetSchema.replace('version1', 'version2'), undefined],
    [`${earlierSchemas}/version1/ZerlinProductCertificate-i18n.json`, 'digitalAsset'],
    [`${earlierSchemas}/version1/ZerlinAsset.json`, 'digitalTwin'],
    ['https://forger.example/version1/ZerlinAsset.json', undefined],
  ])('under the schema %s is mapped as %s', ($schema, assetType) => {
    expect(display({ $schema })?.assetType).toBe(assetType);
    // The tile mapper must accept and refuse the same schemas: the expected id is 7 where there is
    // an asset type, and undefined where there is none.
    expect(productListDisplayMapper(certificate({ $schema }))?.certificateId).toBe(assetType && 7);
  });

  it('without content is the placeholder, and what a host writes into one record reaches no other', () => {
    const unread = certificateDisplayMapper({ certificateId: 7 })!;
    expect(unread).toEqual(commonPlaceHolder);

    // Writes once into a placeholder and once into a mapped record. The second matters as well,
    // since an empty certificate takes its `links` from the placeholder.
    unread.links.push({ url: 'mine' });
    display({}).links.push({ url: 'mine' });
    productListDisplayMapper({ certificateId: 7 })!.certificateId = 7;

    expect(certificateDisplayMapper()!.links).toEqual([]);
    expect(display({}).links).toEqual([]);
    expect(productListDisplayMapper({ certificateId: 8 })!.certificateId).toBe('0');
  });

  it('shows no text whose layout would freeze the page', () => {
    // Four million characters. A single field that let this text through whole would exceed the
    // limit of one million below.
    const long = 'a b '.repeat(1_000_000);
    const content = {
      description: long,
      externalContents: [{ title: long }, { url: long }],
      serialnumber: [{ type: 'serialnumber', value: long }, { type: long }],
      transparencyItems: [{ title: long, description: long }],
    };

    expect(JSON.stringify(display(content, { name: long })).length).toBeLessThan(1_000_000);
  });

  it('takes the placeholder for empty fields, but only for those that its schema has', () => {
    const empty = { name: '', description: null, transparencyItems: [], medias: [] };

    // `toEqual` ignores members that are undefined, so optional fields may be absent or undefined
    // here.
    expect(display(empty)).toEqual({
      ...commonPlaceHolder,
      isCertificateValid: true,
      inError: false,
      assetType: 'digitalAsset',
    });
    expect(mapperChecker(display({ $schema: assetSchema }), { seal: 'pgeneve' })).toBe(false);
  });

  it('is cleaned and numbered in place, and maps the same a second time', () => {
    const watch = certificate({
      description: '',
      medias: [
        { ...media('picture', 'certificateBackgroundPicture'), order: 50 },
        media('3dModel', '3dModelPreview'),
        { ...media('AR', 'ARAsset'), order: 60 },
        { ...media('picture', 'product'), order: 70 },
      ],
    });
    const first = certificateDisplayMapper(watch);

    // The empty description is gone from the source document itself, not just from the result.
    expect(watch.content!.data).not.toHaveProperty('description');
    // The model without an order gets its position, 2, and the product picture's 70 gives way to
    // its position, 4. The background's 50 and the AR asset's 60 stay.
    expect(watch.content!.data!.medias!.map(({ order }) => order)).toEqual([50, 2, 60, 4]);
    expect(first!.pictures).toEqual([{ url: 'product', order: 4 }]);
    // Maps the document that the first call has already changed, so cleaning and numbering must
    // leave their own result as it is.
    expect(certificateDisplayMapper(watch)).toEqual(first);
  });

  it('has its media split by kind, and paired by position', () => {
    // The three models share one type, so only their position can pair them: "a" with "b", and "c"
    // with nothing. The video pair shows that position also outranks type, as the entry typed
    // "video" lands in the preview.
    const medias = [
      ...['a', 'b', 'c'].map((url) => media('3dModel', 'any', url)),
      ...[media('video', 'video'), media('video', 'videoPreview')],
      ...[media('AR', 'ARAsset'), media('AR', 'ARPreview')],
      ...[media('youtube', 'product', 'film'), media('picture', 'shareOverlay')],
    ];

    // The two general lists overlap. `medias` goes by kind and `otherMedias` by role, so the AR
    // entries are in both, the film of role "product" only in the first, and the overlay picture
    // only in the second.
    expect(display({ medias })).toMatchObject({
      pictures: [],
      threeDimensionalMedias: [
        { preview: { url: 'a' }, asset: { url: 'b' } },
        { preview: { url: 'c' }, asset: undefined },
      ],
      videoMedias: [{ preview: { url: 'video' }, video: { url: 'videoPreview' } }],
      arMedias: [{ preview: undefined, asset: { url: 'ARPreview' } }],
      medias: [{ url: 'ARAsset' }, { url: 'ARPreview' }, { url: 'film' }],
      otherMedias: [{ url: 'ARAsset' }, { url: 'ARPreview' }, { url: 'shareOverlay' }],
    });
  });

  it('lists no link on which the wallet acts itself', () => {
    const types = ['transparency', 'website', 'transparency', 'authRedirectTo', 'fallbackClaim'];

    // Each entry's order is its index, which identifies the survivors. The first transparency link
    // (0) is taken and the second (2) is dropped without becoming a link; the redirect (3) appears
    // nowhere.
    expect(display({ externalContents: types.map((type, order) => ({ type, order })) })).toMatchObject({
      links: [{ order: 1 }],
      transparency: { order: 0 },
      fallbackClaim: { order: 4 },
    });
  });

  it('leaves out only those transparency items that say and show nothing', () => {
    const told = [{ title: 'Steel' }, { description: 'Recycled' }, { medias: [{ url: 'mill.png' }] }];
    // A category alone doesn't keep an item, nor do a title that is no text or lists whose entries
    // show nothing.
    const empty = [null, {}, { title: '', category: 'material' }, { title: 7, medias: [{}], pictures: [''] }];

    expect(display({ transparencyItems: [...empty, ...told] }).transparencyItems).toEqual(told);
  });

  it('prefers its own backgrounds to its issuer’s, and falls back from the light logo to the plain one', () => {
    const identity = pictures('itemBackgroundPicture', 'certificateBackgroundPicture', 'brandLogoHeader');

    expect(display({ medias: [media('picture', 'itemBackgroundPicture', 'own')] }, identity)).toMatchObject({
      itemBackgroundPicture: 'own',
      certificateBackgroundPicture: 'brand certificateBackgroundPicture',
      brandLogoHeaderReversed: 'brand brandLogoHeader',
    });
  });

  it.each([
    ['is not approved', {}, `/${defaultImages.logoWhite}`],
    ['could not be checked', { isApprovalUnchecked: true }, 'brand brandLogoHeader'],
  ])('of a brand that %s has its name, and its logo only while it may be genuine', (_, checks, logo) => {
    // Both rows set `isIdentityVerified` to false. That counts as a "no" only if the approval was
    // checked; otherwise the verdict is open and the logo stays.
    const shown = certificate({}, { name: 'Orvel', ...pictures('brandLogoHeader') });
    const identity = { ...shown.issuer!.identity, ...checks };
    const issuer = { ...shown.issuer!, identity, isIdentityVerified: false };

    expect(certificateDisplayMapper({ ...shown, issuer })).toMatchObject({
      brandName: 'Orvel',
      brandLogoHeaderReversed: logo,
    });
  });

  it('of the asset schema has bare URLs as pictures, and its type from its category', () => {
    // The single `picture` leads the list, the entry without `src` is dropped, and the category is
    // compared without regard to case.
    const content = { picture: 'a', pictures: [{ src: 'b' }, {}, { src: 'c' }], category: 'DIGITAL ASSET' };

    expect(display({ $schema: assetSchema, ...content })).toMatchObject({
      pictures: ['a', 'b', 'c'],
      assetType: 'digitalAsset',
    });
  });

  it.each<[string, Partial<CertificateSummary>, object]>([
    ['altered content', { content: { ...mockFactoryV2.content!, isAuthentic: false } }, { isCertificateValid: false }],
    ['an unapproved issuer', { issuer: { ...mockIdentity, isIdentityVerified: false } }, { isCertificateValid: false }],
    ['an altered identity', { issuer: { ...mockIdentity, isIdentityAuthentic: false } }, { isCertificateValid: false }],
    ['no issuer', { issuer: undefined }, { isCertificateValid: false, brandName: '' }],
    ['the wallet as owner', {}, { isCertificateValid: true, isOwner: true, isRequestable: false }],
    ['another owner', { owner: { ...mockFactoryV2.owner!, isOwner: false } }, { isRequestable: true }],
    ['an unknown owner', { owner: undefined }, { isOwner: false, isRequestable: false }],
  ])('with %s', (_, parts, flags) => {
    // The summary says it is requestable in each row, so a false `isRequestable` comes from the
    // owner: the wallet has it already, or the owner isn't known.
    expect(certificateDisplayMapper({ ...mockFactoryV2, isRequestable: true, ...parts })).toMatchObject(flags);
  });

  // Product pictures win wherever they stand in the list, then media of other kinds, then
  // previews. Among previews a model's beats a video's, even when the video is listed first.
  it.each([
    [[], undefined],
    [[media('youtube', 'film'), media('picture', 'product')], 'product'],
    [[media('3dModel', 'preview'), media('youtube', 'film')], 'film'],
    [[media('video', 'still'), media('3dModel', 'preview')], 'preview'],
  ])('with the media %j is represented by %s', (medias, url) => {
    expect(pictureUrl(getFirstPicture(display({ medias })))).toBe(url);
  });
});

describe('a brand', () => {
  it('shows the first picture of each type, and never its plain logo in place of the light one', () => {
    const data = pictures('brandLogoHeader', 'brandLogoSquare');
    data.pictures.push({ type: 'brandLogoSquare', url: 'second' });

    // Without a light logo the default white one is used. A certificate would take the plain logo
    // here.
    expect(brandDisplayMapper({ address: '0xab', data }, 3)).toMatchObject({
      brandId: '0xab',
      count: 3,
      brandlogo: 'brand brandLogoHeader',
      brandLogoHeaderReversed: defaultImages.logoWhite,
      squareLogo: 'brand brandLogoSquare',
      brandname: 'brand_list.brand_missing_name',
    });
  });
});

describe('a tile', () => {
  const issuers = 'brand brandItemBackgroundPicture';

  // A missing list of media gives the default background even though the issuer has one, while an
  // empty list gives the issuer's. A tile with its own background has no corner picture. A model's
  // preview fills the corner only when there is no picture at all: the overlay isn't shown, yet it
  // keeps the model out.
  it.each([
    ['no list of media', undefined, defaultImages.tileBackground, undefined],
    ['an empty list', [], issuers, undefined],
    ['its own background', [media('picture', 'product'), media('picture', 'brandItemBackgroundPicture', 'own')], 'own'],
    ['several pictures', [media('picture', 'videoPreview'), media('picture', 'product')], issuers, 'videoPreview'],
    ['a model, then a picture', [media('3dModel', '3dModelPreview'), media('picture', 'product')], issuers, 'product'],
    ['a model alone', [media('3dModel', '3dModelPreview')], issuers, '3dModelPreview'],
    ['a model and an overlay', [media('3dModel', '3dModelPreview'), media('picture', 'shareOverlay')], issuers],
  ])('of a certificate with %s', (_, medias, imgurl, cornerPicture?: string) => {
    const tile = productListDisplayMapper(certificate({ medias }, pictures('brandItemBackgroundPicture')))!;

    expect([tile.imgurl, tile.cornerPicture]).toEqual([imgurl, cornerPicture]);
  });
});

describe('a message', () => {
  const message = { id: 1, issuer: { identity: { data: { name: 'Sender', ...pictures('brandLogoSquare') } } } };

  it('gains its sender’s name and logo, and its certificate’s name and picture', () => {
    // The certificate's issuer has a header logo but no name, and the sender has a name and a
    // square logo. The expected values thus show which of the two each field is read from.
    const shoe = certificate({ name: 'Shoe', medias: [media('video', 'still')] }, pictures('brandLogoHeader'));

    expect(mapEnrichedNotification(message, shoe)).toEqual({
      ...message,
      productName: 'Shoe',
      image: 'still',
      brandName: 'Sender',
      smallBrandImage: 'brand brandLogoSquare',
      bigBrandImage: 'brand brandLogoHeader',
    });
  });

  // Each row is spread over a valid certificate: one loses its content, one its issuer, and one
  // has a schema that no mapper knows.
  it.each([{ content: undefined }, { issuer: undefined }, certificate({ $schema: 'unknown' })])(
    'is dropped when its certificate can’t be shown (%#)',
    (parts) => expect(mapEnrichedNotification(message, { ...certificate({}), ...parts })).toBeNull(),
  );
});

describe('a member of the wrong type', () => {
  const contentMembers = 'name model description category picture pictures medias externalContents serialnumber';
  // One list serves both documents, the certificate's content and the issuer's identity.
  const members = `${contentMembers} transparencyItems customAttributes companyName socialmedia`.split(' ');
  const mapAll = (source: CertificateSummary) => [
    certificateDisplayMapper(source),
    productListDisplayMapper(source),
    brandDisplayMapper(source.issuer!.identity),
  ];

  // `{ length: 1 }` would pass for a list if only its length were looked at. The last row is
  // wrapped twice because `it.each` spreads a row into arguments, and the test wants the list as
  // one.
  it.each([[5], [true], [{ length: 1 }], [[null, 5, 'text', []]]])('counts as missing: %j', (nonsense) => {
    const document = Object.fromEntries(members.map((name) => [name, nonsense]));

    for (const $schema of [i18nSchema, assetSchema]) {
      // `$schema` follows the spread so that nonsense can't replace it. The expected side is a
      // certificate without these members, mapped anew, so the case needs no copy of the defaults.
      expect(mapAll(certificate({ ...document, $schema }, document))).toEqual(mapAll(certificate({ $schema })));
    }
  });

  it('is left out of its entry, and the other entries stay', () => {
    const { links, pictures, transparencyItems } = display({
      externalContents: [null, { title: {}, url: 5, type: 'website' }, { title: 'Care', url: 'care' }],
      medias: [null, { type: 5 }, { ...media('picture', 'product'), url: [] }, media('picture', 'product')],
      transparencyItems: [{ title: 'Steel', subtitle: [], medias: 5, externalContents: [null] }],
    });

    // The strict comparison tells an absent member from one that is undefined: a member of the
    // wrong type must be left out altogether.
    expect(links).toStrictEqual([{ type: 'website' }, { title: 'Care', url: 'care' }]);
    // The order is 4 because unusable entries keep their place in the count. The third entry is a
    // product picture too, but without a readable URL it isn't shown.
    expect(pictures).toEqual([{ url: 'product', order: 4 }]);
    // A list of the wrong type, or one with no usable entry, becomes an empty list, whereas the
    // unreadable subtitle disappears.
    expect(transparencyItems).toStrictEqual([{ title: 'Steel', medias: [], externalContents: [] }]);
  });
});
