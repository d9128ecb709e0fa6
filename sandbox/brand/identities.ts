/*
 * Builds the public identity document of each sample brand. A brand kind picks a fixed profile,
 * and `identityDocument` joins it with the network, RPC endpoint, address and media host that the
 * caller passes in; a few branches on the kind add labels, links or a wallet provider. The
 * provider's public key is derived from a private key under a top-level await, so importing
 * modules wait for it, and a key that can't be parsed makes the import itself fail.
 */
import { createPrivateKey, createPublicKey } from 'node:crypto';
import { deployment, type Network } from '@zerlin/deployment';

/** Returns the URL of a file in `media/`. */
export type MediaAddress = (file: string) => string;

interface Profile {
  name: string;
  initials: string;
  /**
   * Ready-made query parameters, appended to picture URLs without further encoding. `%23` is an
   * encoded `#`; a bare one would start the URL's fragment and cut off what follows. An empty
   * string leaves a drawing its own colours.
   */
  colours: string;
  description: string;
  french: string;
  german: string;
}

/**
 * `satisfies` checks each entry against `Profile` but keeps the literal keys, from which
 * `BrandKind` is derived. An annotation as a record would widen that type to any string.
 */
const profiles = {
  approved: {
    name: 'Halden & Roe',
    initials: 'H&R',
    colours: '',
    description: 'Watches, bags and shoes, made by hand in a valley workshop since 1891. Each piece can be repaired.',
    french: 'Montres, sacs et chaussures, faits à la main dans la vallée depuis 1891. Chaque pièce se répare.',
    german: 'Uhren, Taschen und Schuhe, seit 1891 von Hand in einem Tal gemacht. Jedes Stück lässt sich reparieren.',
  },
  labelled: {
    name: 'Orvel',
    initials: 'O',
    colours: 'main=%23274a7c&dark=%23101f38&light=%235f8bc4',
    description: 'A watchmaker by the lake. Independent bodies have given its work two labels.',
    french: 'Un horloger au bord du lac. Des organismes indépendants ont décerné deux labels à son travail.',
    german: 'Ein Uhrmacher am See. Unabhängige Stellen haben seiner Arbeit zwei Siegel verliehen.',
  },
  unapproved: {
    name: 'Copper Fox',
    initials: 'CF',
    colours: 'main=%23b4562b&dark=%236f2d13&light=%23dd8a58',
    description: 'A young studio that the maker of the wallet has not approved yet.',
    french: 'Un jeune atelier, pas encore approuvé par le fabricant du portefeuille.',
    german: 'Ein junges Atelier, das der Hersteller der Wallet noch nicht zugelassen hat.',
  },
  vanished: {
    name: 'Lumen Atelier',
    initials: 'LA',
    colours: 'main=%234a5568&dark=%231f2733&light=%238a96a8',
    description: 'An atelier whose server nobody reaches any more.',
    french: 'Un atelier dont le serveur ne répond plus.',
    german: 'Ein Atelier, dessen Server niemand mehr erreicht.',
  },
  tampered: {
    name: 'Verlaine',
    initials: 'V',
    colours: 'main=%237b3558&dark=%233c1529&light=%23b86f92',
    description: 'A house whose identity was changed on its server after it had been sealed.',
    french: 'Une maison dont l’identité a été modifiée sur son serveur après avoir été scellée.',
    german: 'Ein Haus, dessen Identität nach der Versiegelung auf seinem Server verändert wurde.',
  },
} satisfies Record<string, Profile>;

export type BrandKind = keyof typeof profiles;
/**
 * The cast is needed because `Object.keys` is typed as `string[]`. The order is that of the
 * entries above.
 */
export const brandKinds = Object.keys(profiles) as BrandKind[];
/** The brands in the maker's directory. */
export const partners = brandKinds.filter((kind) => kind !== 'unapproved');

/** The brand's custodial wallet provider. With the test key, the wallet's test page can be its landing page. */
const custodialWallet = {
  type: 'custodialWallet',
  url: `${deployment.brandWebsite}/wallet?from=zerlin`,
  address: createPublicKey(
    createPrivateKey({
      key: Buffer.from(await deployment.testMnemonicPrivateKey(), 'base64'),
      format: 'der',
      type: 'pkcs8',
    }),
  )
    .export({ format: 'der', type: 'spki' })
    .toString('base64'),
};

/**
 * Stands in for an empty `colours` in one picture only, `itemBackgroundPicture`.
 */
const green = 'main=%231d5c50&dark=%230c2f29&light=%234f9c8b';

/** A brand's public identity: name, pictures, links and RPC endpoint. */
export function identityDocument(
  kind: BrandKind,
  network: Network,
  rpcEndpoint: string,
  address: string,
  media: MediaAddress,
) {
  const { name, initials, colours, description, french, german } = profiles[kind];
  // The name and initials are encoded because `&` would otherwise split the query: `H&R` becomes
  // `initials=H%26R`. A default applies only to `undefined`, so passing `''` as `look` really
  // drops the brand's colours.
  const picture = (type: string, file: string, look = colours) => ({
    type,
    url: media(`${file}.svg?name=${encodeURIComponent(name)}&initials=${encodeURIComponent(initials)}&${look}`),
  });
  // Described on the share server. Anybody can claim them, and so does the brand that is not approved.
  const labels = kind === 'labelled' || kind === 'unapproved' ? ['Repairable', 'Recycled'] : [];
  /** Its customers can leave their certificates with it, and its certificate links have a host of their own. */
  const ownersElsewhere = [
    { type: 'hostedWallet' },
    { type: 'deepLinkDomain', url: deployment.certificateLinkHosts[network].at(-1) },
  ];
  // Called once per language, so just the website's title is translated; label titles stay the
  // same in all three. `ownersElsewhere` is built for every kind, even if unused, so
  // `certificateLinkHosts` needs an entry for each network.
  const links = (title: string) => [
    { type: 'website', title, url: deployment.brandWebsite, order: 1 },
    ...labels.map((label) => ({ type: 'label', title: label })),
    ...(kind === 'labelled' ? ownersElsewhere : []),
  ];
  // The handle under `socialmedia` comes from the initials: `H&R` turns into `h&r`, then `handr`.
  return {
    $schema: `${deployment.services.schemas}/version1/ZerlinIdentity-i18n.json`,
    language: 'en-US',
    name,
    companyName: `${name} Ltd`,
    description,
    rpcEndpoint,
    pictures: [
      picture('brandLogoSquare', 'square-logo'),
      picture('brandLogoHeader', 'logo', ''),
      picture('brandLogoHeaderReversed', 'logo', 'main=white'),
      picture('brandHomePicture', 'workshop'),
      picture('brandBackgroundPicture', 'workshop'),
      picture('brandItemBackgroundPicture', 'paper', ''),
      picture('itemBackgroundPicture', 'paper', colours || green),
      picture('certificateBackgroundPicture', 'workshop'),
    ],
    socialmedia: [{ type: 'instagram', value: initials.toLowerCase().replace('&', 'and') }],
    externalContents: links('Our workshop'),
    providers: [
      { type: 'missing', url: `${deployment.brandWebsite}/missing`, address },
      ...(kind === 'approved' || kind === 'unapproved' ? [custodialWallet] : []),
    ],
    i18n: [
      { language: 'fr-FR', description: french, externalContents: links('Notre atelier') },
      { language: 'de-DE', description: german, externalContents: links('Unsere Werkstatt') },
    ],
  };
}
