/*
 * Supplies the sample content for certificates, an event and a message, as plain objects that name
 * their own schema. Each exported function takes the media address builder from its caller, so the
 * same content can point at different hosts. The website, the schema addresses and the wallet
 * links come from the deployment and are fixed when the module loads. Small helpers fill in the
 * repeated shapes of pictures, links and transparency items. Nothing is cached: every call returns
 * new objects.
 */
import { deployment } from '@zerlin/deployment';
import { accountOf } from '../chain/accounts.ts';
import type { MediaAddress } from './identities.ts';

/** The content of a certificate, event or message. */
export type Content = Record<string, unknown> & { $schema: string };

const schemas = deployment.services.schemas;
/**
 * `bag` and `oldWatch` are the only products below that name another schema.
 */
const productSchema = `${schemas}/version2/ZerlinProductCertificate-i18n.json`;
/** The same, at a further address of the maker's schemas. */
const earlierSchema = `${deployment.trustedSchemas[1]}/version2/ZerlinProductCertificate-i18n.json`;

/**
 * Queries for `mediaHost`, put after the `?` of an SVG's name: `watch.svg?${gold}` sets `--main`
 * to `#d8b36a`, and `--dark` and `--light` likewise. `navy` and `plum` repeat the colours of the
 * `labelled` and `tampered` brands in `identities.ts`, so a change there has to be copied here if
 * they are to stay alike.
 */
const navy = 'main=%23274a7c&dark=%23101f38&light=%235f8bc4';
const gold = 'main=%23d8b36a&dark=%238a6524&light=%23f6e3b4';
const olive = 'main=%23707a3a&dark=%233a401a&light=%23a9b468';
const plum = 'main=%237b3558&dark=%233c1529&light=%23b86f92';

/**
 * In the links below, `encodeURIComponent` keeps a nested address in one parameter:
 * `/login?from=wallet` becomes `%2Flogin%3Ffrom%3Dwallet`. The placeholder `%certificateId%` has
 * to stay outside that call, because its percent signs would turn into `%25` and the text would no
 * longer match.
 */
const { brandWebsite, rooms } = deployment;

/** The address of the approved brand, which takes its products back. */
const workshop = accountOf('brand').address;

/** Links on which the wallet itself acts. It puts the certificate's id in the place of `%certificateId%`. */
const actions = {
  proof: 'zerlin:certificate/proof/createCertificateProofLink?certificateId=%certificateId%',
  login: `zerlin://certificate/proof/createAuthURL?certificateId=%certificateId%&url=${encodeURIComponent(`${brandWebsite}/login?from=wallet`)}`,
  return: `zerlin:transferFrom?params=%certificateId%,${workshop}&callback=${encodeURIComponent(`${brandWebsite}/returned`)}`,
};

/** A made-up id: the sandbox has no video service, so the player finds no film. */
const film = 'https://www.youtube.com/watch?v=sandboxFilm';

/** What a text editor of a shop gets when somebody pastes paragraphs from Word. */
const fromWord = (...paragraphs: string[]): string => `<!--[if gte mso 9]><xml>
 <w:WordDocument>
  <w:View>Normal</w:View>
 </w:WordDocument>
</xml><![endif]-->
<style>
<!--
 /* Style Definitions */
 p.MsoNormal, li.MsoNormal, div.MsoNormal
	{margin:0cm; font-size:12.0pt; font-family:"Calibri",sans-serif;}
-->
</style>
${paragraphs.map(wordParagraph).join('\n\n')}`;

/**
 * `fromWord` above uses this constant before its declaration. That works because `fromWord` is
 * called only inside `products`, after the module has loaded; a call while it loads would throw.
 * `map` also passes the index and the array, which are ignored here, but a second parameter would
 * receive the index. The text goes in as HTML, so a literal `&` or `<` must be written as an
 * entity. The font name needs `&quot;` because a plain quote would end the `style` attribute.
 */
const wordParagraph = (text: string): string =>
  `<p class="MsoNormal" style="margin-bottom:0cm;line-height:normal"><span lang="EN-US" style="font-size:12.0pt;font-family:&quot;Calibri&quot;,sans-serif">${text}<o:p></o:p></span></p>`;

/** The same from Apple's Notes. */
const fromNotes = (...paragraphs: string[]): string => `<style type="text/css">
p.p1 {margin: 0.0px 0.0px 0.0px 0.0px; font: 13.0px 'Helvetica Neue'}
</style>
${paragraphs.map((text) => `<p class="p1">${text}</p>`).join('\n')}
`;

/** The sample brand's products. Together they use every field that a certificate can show. */
export function products(media: MediaAddress) {
  // `file` may carry a query, as in `bag.svg?…`, provided that `media` leaves it intact. `order`
  // is independent of the place in the list: `bag` lists its pictures as 2, 1, 3.
  const picture = (file: string, order: number, type = 'product') => ({
    type,
    mediaType: 'picture',
    url: media(file),
    order,
  });
  // All these links lead to the brand's home page and differ only in title and order. The default
  // order suits a list's first link; any further one needs its own number, as in `bag`, where the
  // first entry takes 2 and the second keeps 1.
  const care = (title: string, order = 1) => ({ type: 'website', title, url: brandWebsite, order });
  // `more` is spread last, so that its fields win over the defaults. It replaces a whole list and
  // doesn't add to it, which is why the steel item names the workshop picture again before its
  // other two media. Its type is `object`, so the compiler won't notice a misspelt field.
  const madeOf = (category: string, title: string, subtitle: string, description: string, more: object = {}) => ({
    category,
    title,
    subtitle,
    description,
    medias: [picture('workshop.svg', 1, 'transparencyPicture')],
    externalContents: [],
    ...more,
  });

  // `satisfies` at the end demands a `$schema` of each product but keeps every product's own type,
  // so callers can pick `watch` or `strap` by name. Line breaks and indentation inside the
  // template strings belong to the descriptions, so reformatting them changes the content, and its
  // imprint too where the schema names the field. For 3D models and videos, `type` and not
  // `mediaType` separates the still preview from the asset: both entries share a `mediaType`, yet
  // the preview's address is an SVG. `clubBag` numbers its links by position, from 1 to 10.
  return {
    watch: {
      $schema: productSchema,
      language: 'en-US',
      name: 'Meridian 36',
      model: 'Green dial',
      description:
        'An automatic watch of 36 mm with a small second. The case is cut from one piece of recycled steel, the strap is oak-tanned. Water resistant to 50 metres.',
      category: 'Watch',
      subCategory: 'Wristwatch',
      serialnumber: [
        { type: 'serialnumber', value: 'HR-36-00412' },
        { type: 'casenumber', value: 'C 8817' },
        { type: 'movementnumber', value: 'M 20441' },
        { type: 'swissmade', value: 'HR-36-00412' },
      ],
      medias: [
        picture('watch.svg', 1),
        { type: '3dModelPreview', mediaType: '3dModel', url: media('watch.svg'), order: 2 },
        { type: '3dModelAsset', mediaType: '3dModel', url: media('watch.glb'), order: 3 },
        picture('workshop.svg', 4, 'certificateBackgroundPicture'),
      ],
      externalContents: [care('Care and service')],
      transparencyItems: [
        madeOf(
          'material',
          'Recycled steel',
          '92 % of the case',
          '<p>Melted and forged <b>within 80 km</b> of the workshop.</p>\n<p>The other 8 % are new steel, which the crown needs to stay tight.</p>',
          {
            medias: [
              picture('workshop.svg', 1, 'transparencyPicture'),
              picture('watch.svg', 2, 'transparencyPicture'),
              { type: 'transparencyVideo', mediaType: 'youtube', url: film, thumbnail: media('shoe.svg'), order: 3 },
            ],
            externalContents: [care('Visit the steelworks')],
          },
        ),
        madeOf('assembly', 'One watchmaker', '46 hours', 'Every watch is put together and set by one person.'),
        madeOf('impact', 'Made to last', 'Parts for thirty years', 'A service every five years keeps it running.'),
      ],
      i18n: [
        {
          language: 'fr-FR',
          name: 'Meridian 36',
          model: 'Cadran vert',
          description:
            'Une montre automatique de 36 mm avec petite seconde. Le boîtier est taillé dans une seule pièce d’acier recyclé.',
          externalContents: [care('Entretien et révision')],
        },
        {
          language: 'de-DE',
          name: 'Meridian 36',
          model: 'Grünes Zifferblatt',
          description:
            'Eine Automatikuhr von 36 mm mit kleiner Sekunde. Das Gehäuse ist aus einem Stück recyceltem Stahl geschnitten.',
          externalContents: [care('Pflege und Wartung')],
        },
      ],
    },

    goldWatch: {
      $schema: productSchema,
      language: 'en-US',
      name: 'Meridian 36 Soleil',
      model: 'Gold dial',
      description: 'The Meridian with a dial of brushed gold, finished by hand and hallmarked.',
      category: 'Watch',
      serialnumber: [
        { type: 'serialnumber', value: 'HR-36-00007' },
        { type: 'pgeneve', value: '1000307' },
      ],
      medias: [picture(`watch.svg?${gold}`, 1)],
      externalContents: [care('Care and service')],
    },

    /** A child certificate: it inherits the missing fields from its parent, a watch. */
    strap: {
      $schema: productSchema,
      language: 'en-US',
      name: 'Oak-tanned strap for the Meridian',
      description: 'A second strap, cut from the same hide as the first.',
      category: 'Strap',
    },

    bag: {
      $schema: earlierSchema,
      language: 'en-US',
      name: 'Corso',
      model: 'Cognac',
      description: fromWord(
        'A handbag of full-grain leather with a brass lock.',
        'Lined with linen, sewn with waxed thread, and easy to mend.',
      ),
      category: 'Bag',
      serialnumber: [{ type: 'serialnumber', value: 'HR-CO-1180' }],
      medias: [picture(`bag.svg?${plum}`, 2), picture('bag.svg', 1), picture(`bag.svg?${olive}`, 3)],
      externalContents: [
        care('Leather care', 2),
        care('Have it repaired'),
        // A relative URL, because the app fetches this only over https or from its own origin.
        { type: 'transparency', title: 'What it is made of', url: '/sandbox/media/transparency.json', order: 3 },
      ],
    },

    shoe: {
      $schema: productSchema,
      language: 'en-US',
      name: 'Alba High',
      model: 'Blue suede',
      description: fromNotes('A canvas shoe with suede.', 'The sole of natural rubber can be replaced.'),
      category: 'Shoes',
      serialnumber: [{ type: 'serialnumber', value: 'HR-AL-42-0093' }],
      medias: [
        picture('shoe.svg', 1),
        { type: 'videoPreview', mediaType: 'video', url: media('shoe.svg'), order: 2 },
        { type: 'video', mediaType: 'video', url: media('shoe.mp4'), order: 3 },
        picture(`shoe.svg?${plum}`, 4),
      ],
      externalContents: [care('Order a new sole')],
    },

    /** Has photographs of every shape, and the media and links that the others lack. */
    photographedWatch: {
      $schema: productSchema,
      language: 'en-US',
      name: 'Nocturne',
      model: 'Midnight dial',
      description: `<p>A dress watch with a dial of <b>fired enamel</b>, of which twelve are made in a year.</p>
<ul>
  <li>38 mm, steel</li>
  <li>72 hours of power reserve</li>
</ul>
<p>Read <a href="${brandWebsite}/enamel">how the dial is fired</a>.<br />
It takes a week.</p>`,
      category: 'Watch',
      serialnumber: [
        { type: 'serialnumber', value: 'OR-N-0009' },
        { type: 'millesimation', value: '2024' },
        { type: 'pgeneve', value: '1000412' },
        { type: 'swissmade', value: 'OR-N-0009' },
      ],
      medias: [
        picture('watch-large.webp', 1),
        picture('watch-wide.webp', 2),
        { type: 'product', mediaType: 'youtube', url: film, order: 3 },
        picture('watch-tall.webp', 4),
        { type: 'ARPreview', mediaType: 'AR', url: media(`watch.svg?${navy}&name=Orvel`), order: 5 },
        { type: 'ARAsset', mediaType: 'AR', url: media('watch.glb'), order: 6 },
        picture('share-overlay.svg', 7, 'shareOverlay'),
      ],
      externalContents: [
        care('Care and service'),
        { type: 'youtube', title: 'The making of a dial', url: film, order: 2 },
        { type: 'proofLinkAction', title: 'The owners’ circle', url: `${brandWebsite}/circle`, order: 3 },
        { type: 'repairLink', title: 'Have it repaired', url: `${brandWebsite}/repair`, order: 4 },
      ],
    },

    /** Has a link of each type that the wallet treats in its own way. */
    clubBag: {
      $schema: productSchema,
      language: 'en-US',
      name: 'Corso Club',
      model: 'Olive',
      description: 'The handbag of the owners’ club, with a link to all that the club offers.',
      category: 'Bag',
      medias: [picture(`bag.svg?${olive}`, 1)],
      externalContents: [
        { type: 'website', title: 'Leather care', url: `${brandWebsite}/care` },
        { type: 'external', title: 'Find a shop', url: `${brandWebsite}/shops` },
        { type: 'youtube', title: 'How a bag is sewn', url: film },
        { type: 'system', title: 'The workshop in a picture', url: media('workshop.svg') },
        { type: 'proofLinkAction', title: 'Register for a repair', url: `${brandWebsite}/repair?lang=en` },
        { type: 'zerlinAccessTokenAuthLink', title: 'The club’s evenings', url: `${brandWebsite}/evenings` },
        { type: 'mivexLink', title: 'The club’s room', url: `${rooms.origins[0]}/app/rooms/1` },
        { type: 'website', title: 'Show that it is yours', url: actions.proof },
        { type: 'website', title: 'Log in to the club', url: actions.login },
        { type: 'website', title: 'Give it back', url: actions.return },
      ].map((link, index) => ({ ...link, order: index + 1 })),
    },

    /** What a careless brand writes: texts that are too long, and media that don't exist. */
    carelessWatch: {
      $schema: productSchema,
      language: 'en-US',
      name: 'Meridian 36 Grande Complication Anniversary Edition for the Friends of the Valley Workshop',
      model: 'Hand-guilloched dial with moon phase, perpetual calendar and power reserve indicator',
      description: 'Every wheel is bevelled and polished by hand, even where nobody will ever see it.\n'.repeat(12),
      category: 'Watch',
      serialnumber: [{ type: 'serialnumber', value: 'HR36GC0000000000000000000000000000000000412' }],
      medias: [
        picture('workshop.svg', 1),
        picture('gone.webp', 2),
        { type: '3dModelPreview', mediaType: '3dModel', url: media('watch.svg'), order: 3 },
        { type: '3dModelAsset', mediaType: '3dModel', url: media('gone.glb'), order: 4 },
        { type: 'videoPreview', mediaType: 'video', url: media(`watch.svg?${gold}`), order: 5 },
      ],
      externalContents: [
        care('Everything about caring for your watch, from winding it to its service every five years'),
      ],
    },

    /** Uses the version 1 schema: plain pictures and no translations. */
    oldWatch: {
      $schema: `${schemas}/version1/ZerlinAsset.json`,
      name: 'Meridian 34',
      model: 'Blue dial',
      description: 'The first Meridian, made until 2019.',
      category: 'Watch',
      picture: media(`watch.svg?${navy}`),
      pictures: [{ src: media('workshop.svg') }],
      serialnumber: [{ type: 'serialnumber', value: 'HR-34-02950' }],
      externalContents: [care('Care and service')],
    },
  } satisfies Record<string, Content>;
}

/**
 * Each translation holds only the fields that change with the language; `eventType` and `medias`
 * appear once, at the top level. The return type is the general `Content`, so to callers every
 * field but `$schema` is `unknown`, unlike the products above.
 */
export const serviceEvent = (media: MediaAddress): Content => ({
  $schema: `${schemas}/version1/ZerlinEvent-i18n.json`,
  language: 'en-US',
  title: 'Serviced in the workshop',
  description: 'Cleaned, oiled and tested for water resistance. Good for another five years.',
  eventType: 'service',
  medias: [{ type: 'product', mediaType: 'picture', url: media('workshop.svg'), order: 1 }],
  i18n: [
    {
      language: 'fr-FR',
      title: 'Révisée à l’atelier',
      description: 'Nettoyée, huilée et testée. En forme pour cinq ans.',
    },
    {
      language: 'de-DE',
      title: 'In der Werkstatt gewartet',
      description: 'Gereinigt, geölt und geprüft. Gut für weitere fünf Jahre.',
    },
  ],
});

export const welcomeMessage = (media: MediaAddress): Content => ({
  $schema: `${schemas}/version1/ZerlinMessage-i18n.json`,
  language: 'en-US',
  title: 'Welcome to the family',
  content:
    '<p>Thank you for wearing something that we made.</p>\n<p>Come and see the workshop: owners are always welcome.</p>',
  pictures: [{ type: 'product', mediaType: 'picture', url: media('workshop.svg'), order: 1 }],
  externalContents: [
    { type: 'website', title: 'Plan a visit', url: brandWebsite, order: 1 },
    { type: 'website', title: 'Log in to the club', url: actions.login, order: 2 },
  ],
  i18n: [
    {
      language: 'fr-FR',
      title: 'Bienvenue dans la famille',
      content:
        'Merci de porter ce que nous avons fait. Venez voir l’atelier\u00a0: nos clients y sont toujours les bienvenus.',
    },
    {
      language: 'de-DE',
      title: 'Willkommen in der Familie',
      content:
        'Danke, dass Sie tragen, was wir gemacht haben. Besuchen Sie die Werkstatt: Besitzer sind immer willkommen.',
    },
  ],
});
