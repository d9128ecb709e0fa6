import { withScheme } from '../pipes/script-address';

// An issuer's document can hold any JSON, whatever its type says. These readers treat a wrong type as a missing value.

/** An entry of `medias`. */
export interface Media {
  /** The kind: "picture", "3dModel", "video", "AR", "youtube" … */
  mediaType?: string;
  /** The role: "product", "itemBackgroundPicture", "3dModelPreview", "ARAsset" … */
  type?: string;
  url?: string;
  /** The still picture of a film. */
  thumbnail?: string;
  /** A smaller form of a picture. */
  preview?: string;
  order?: number;
}

/** A link of a certificate or of a brand. */
export interface ExternalContent {
  type?: string;
  title?: string;
  url?: string;
  order?: number;
}

/** A serial number, a custom attribute or a social account. */
export interface TypedValue {
  type?: string;
  value?: string;
}

/** One statement about how a product was made. */
export interface TransparencyItem {
  category?: string;
  title?: string;
  subtitle?: string;
  /** HTML. */
  description?: string;
  /** Addresses. */
  pictures?: string[];
  medias?: Media[];
  externalContents?: ExternalContent[];
}

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const textOf = (value: unknown): string | undefined => (typeof value === 'string' ? value : undefined);

/** For a name or the like, which is shown in full. Laying out a text of a megabyte would freeze the page. */
export const lineOf = (value: unknown): string | undefined => textOf(value)?.slice(0, 1000);

/**
 * What editors leave in a text and no page shows: comments, also conditional ones, and styles. As in a browser, one without
 * an end hides the rest. So each beginning is a match, and thousands of them take no longer than other text.
 */
const unseen =
  /<!--(?:-?>|[^]*?(?:--!?>|$))|<(?:script|style|title)(?![^\s/>])[^]*?(?:<\/(?:script|style|title)(?![^\s/>])[^>]*>?|$)|<(?:[!?]|\/(?![a-z]))[^>]*>?/gi;
/** Styles in tags are left out too: Word writes long ones, and they would count where a text is cut. */
const styleAttribute = /(<[a-z][^<>]*?\s)style=(?:"[^"]*"|'[^']*'|[^\s"'<>]+)/gi;

const seenTextOf = (value: unknown): string | undefined =>
  textOf(value)?.replace(unseen, '').replace(styleAttribute, '$1');

/** For a description or a message. An honest one can have 300 kB. */
export const proseOf = (value: unknown): string | undefined => seenTextOf(value)?.slice(0, 400_000);

/**
 * For prose that may be a stranger's. To lay out a text without spaces, or in two directions, takes time by the square of
 * its length: 30,000 letters freeze the page for ten seconds.
 */
export function doubtfulProseOf(value: unknown): string | undefined {
  const text = seenTextOf(value);
  return text && text.length > 5000 ? `${text.slice(0, 5000)}…` : text;
}

/** The address of a picture or a film. */
export const fileAddressOf = (value: unknown): string | undefined => {
  const address = textOf(value);
  return address && withScheme(address);
};

/** The address of a link. A very long one is left out, as messages show it in full if the link has no title. */
const addressOf = (value: unknown): string | undefined => {
  const address = fileAddressOf(value);
  return address && address.length > 10_000 ? undefined : address;
};

const numberOf = (value: unknown): number | undefined => (typeof value === 'number' ? value : undefined);

export const recordsOf = (list: unknown): Record<string, unknown>[] =>
  Array.isArray(list) ? list.filter(isRecord) : [];

const textsOf = (list: unknown): string[] =>
  Array.isArray(list) ? list.filter((entry): entry is string => typeof entry === 'string') : [];

export const mediasOf = (list: unknown): Media[] =>
  entriesOf(list, {
    mediaType: textOf,
    type: textOf,
    url: fileAddressOf,
    thumbnail: fileAddressOf,
    preview: fileAddressOf,
    order: numberOf,
  });

export const linksOf = (list: unknown): ExternalContent[] =>
  entriesOf(list, { type: textOf, title: lineOf, url: addressOf, order: numberOf });

export const typedValuesOf = (list: unknown): TypedValue[] => entriesOf(list, { type: lineOf, value: lineOf });

/** Without the items that say and show nothing. */
export const transparencyItemsOf = (list: unknown): TransparencyItem[] =>
  entriesOf(list, { category: lineOf, title: lineOf, subtitle: lineOf, description: proseOf })
    .map((item): TransparencyItem => ({
      ...item,
      ...('pictures' in item && { pictures: textsOf(item['pictures']).map(withScheme) }),
      ...('medias' in item && { medias: mediasOf(item['medias']) }),
      ...('externalContents' in item && { externalContents: linksOf(item['externalContents']) }),
    }))
    .filter(({ title, subtitle, description, pictures = [], medias = [], externalContents = [] }) => {
      const addresses = [...pictures, ...[...medias, ...externalContents].map(({ url }) => url)];
      return [title, subtitle, description, ...addresses].some(Boolean);
    });

/** For the row of an item. One without a title goes by its subtitle or, without either, by `heading`. */
export const withTitle = <Item extends Pick<TransparencyItem, 'title' | 'subtitle'>>(
  item: Item,
  heading: string,
): Item => (item.title ? item : { ...item, title: item.subtitle || heading, subtitle: undefined });

/** The first entry of the most preferred type that the list has. */
export const firstOfType = <Entry extends { type?: string }>(
  entries: Entry[],
  preferredTypes: readonly string[],
): Entry | undefined => preferredTypes.flatMap((wanted) => entries.filter(({ type }) => type === wanted))[0];

/** The list's own records. One with a member that its reader does not take as it is gets replaced by a copy. */
function entriesOf(list: unknown, readers: Record<string, (value: unknown) => unknown>): Record<string, unknown>[] {
  const read = (name: string, value: unknown) => (Object.hasOwn(readers, name) ? readers[name]!(value) : value);
  return recordsOf(list).map((entry) => {
    const members = Object.entries(entry);
    if (members.every(([name, value]) => read(name, value) === value)) return entry;
    const copied = members.map(([name, value]) => [name, read(name, value)]);
    return Object.fromEntries(copied.filter(([, value]) => value !== undefined));
  });
}
