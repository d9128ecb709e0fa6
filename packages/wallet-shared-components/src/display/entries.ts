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

/** The links that hosts offer in the owner's menu, and not among the others. */
export const menuLinkTypes: ReadonlySet<unknown> = new Set(['resellLink', 'repairLink', 'lostLink']);

/** The links that send the owner's proof or access token to the address. */
export const provingLinkTypes: ReadonlySet<unknown> = new Set(['proofLinkAction', 'zerlinAccessTokenAuthLink']);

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

export const recordsOf = (list: unknown): Record<string, unknown>[] =>
  Array.isArray(list) ? list.filter(isRecord) : [];

const textsOf = (list: unknown): string[] =>
  Array.isArray(list) ? list.filter((entry): entry is string => typeof entry === 'string') : [];

export const mediasOf = (list: unknown): Media[] =>
  entriesOf(list, {
    mediaType: 'string',
    type: 'string',
    url: 'string',
    thumbnail: 'string',
    preview: 'string',
    order: 'number',
  });

export const linksOf = (list: unknown): ExternalContent[] =>
  entriesOf(list, { type: 'string', title: 'string', url: 'string', order: 'number' });

export const typedValuesOf = (list: unknown): TypedValue[] => entriesOf(list, { type: 'string', value: 'string' });

/** Without the items that say and show nothing. */
export const transparencyItemsOf = (list: unknown): TransparencyItem[] =>
  entriesOf(list, { category: 'string', title: 'string', subtitle: 'string', description: 'string' })
    .map((item): TransparencyItem => ({
      ...item,
      ...('pictures' in item && { pictures: textsOf(item['pictures']) }),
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

/** The list's own records. One with a member of the wrong type is replaced by a copy without that member. */
function entriesOf(list: unknown, types: Record<string, 'string' | 'number'>): Record<string, unknown>[] {
  const fits = ([name, value]: [string, unknown]) => !Object.hasOwn(types, name) || typeof value === types[name];
  return recordsOf(list).map((entry) => {
    const members = Object.entries(entry);
    return members.every(fits) ? entry : Object.fromEntries(members.filter(fits));
  });
}
