/** Where the wallet shows a brand's links of one type, and what they open. Messages show all types. */
interface BrandLinkType {
  /** The legacy passport: among its links, in the owner's menu (whose pages get an access token), or neither. */
  legacy: 'list' | 'menu' | 'none';
  /** The redesigned passport and its sheets. */
  redesign: 'list' | 'none';
  /** The page about the brand. There, a tap opens the address as it is. */
  brandPage: 'list' | 'none';
  opens: 'page' | 'pageWithProof' | 'pageWithToken' | 'room' | 'video' | 'file' | 'phoneBrowser';
}

/** Each list of links goes by this table, so a new type is a new line. */
// prettier-ignore
const brandLinkTypes: Record<string, BrandLinkType> = {
  website:                   { legacy: 'list', redesign: 'list', brandPage: 'list', opens: 'page' },
  youtube:                   { legacy: 'list', redesign: 'list', brandPage: 'list', opens: 'video' },
  system:                    { legacy: 'list', redesign: 'list', brandPage: 'list', opens: 'file' },
  external:                  { legacy: 'list', redesign: 'none', brandPage: 'list', opens: 'phoneBrowser' },

  // For the owner.
  proofLinkAction:           { legacy: 'list', redesign: 'list', brandPage: 'list', opens: 'pageWithProof' },
  zerlinAccessTokenAuthLink: { legacy: 'list', redesign: 'list', brandPage: 'list', opens: 'pageWithToken' },
  mivexLink:                 { legacy: 'list', redesign: 'list', brandPage: 'list', opens: 'room' },
  resellLink:                { legacy: 'menu', redesign: 'none', brandPage: 'list', opens: 'page' },
  repairLink:                { legacy: 'menu', redesign: 'none', brandPage: 'list', opens: 'page' },
  lostLink:                  { legacy: 'menu', redesign: 'none', brandPage: 'list', opens: 'page' },

  // For the wallet itself: three in a certificate, three in a brand's identity. Elsewhere they are links like any other.
  transparency:              { legacy: 'none', redesign: 'none', brandPage: 'list', opens: 'page' },
  fallbackClaim:             { legacy: 'none', redesign: 'none', brandPage: 'list', opens: 'page' },
  authRedirectTo:            { legacy: 'none', redesign: 'none', brandPage: 'list', opens: 'page' },
  label:                     { legacy: 'list', redesign: 'none', brandPage: 'list', opens: 'page' },
  deepLinkDomain:            { legacy: 'list', redesign: 'none', brandPage: 'none', opens: 'page' },
  hostedWallet:              { legacy: 'list', redesign: 'none', brandPage: 'none', opens: 'page' },
};

/** A brand can write any type, or none. */
const otherType: BrandLinkType = { legacy: 'list', redesign: 'none', brandPage: 'list', opens: 'page' };

export const brandLinkType = (type = ''): BrandLinkType =>
  Object.hasOwn(brandLinkTypes, type) ? brandLinkTypes[type]! : otherType;

/** Whether the address gets the owner's proof or access token. */
export const provesOwnership = (type?: string): boolean =>
  ['pageWithProof', 'pageWithToken'].includes(brandLinkType(type).opens);

/** Whether whoever gets the address can act for the owner: by these, or by a permission for the rooms. */
export const actsForOwner = (type?: string): boolean => provesOwnership(type) || brandLinkType(type).opens === 'room';
