/*
 * Turns an attendance badge and its issuer's identity into the records that certificates use: a
 * detail view, a list tile and a timeline. The event's `fancy_id` decides whether the first two
 * map the reply or return a copy of their placeholder; the timeline has no such gate. Values from
 * the service are typed `unknown`, so they go through the readers in `entries` before they are
 * shown.
 */
import {
  brandImageLogo,
  brandLogoHeaderOrder,
  brandLogoHeaderReversedOrder,
  brandName,
  certificateBackgroundPictureOrder,
  type BrandIdentity,
} from './brand';
import { commonPlaceHolder, type CertificateDisplay } from './certificate-display';
import { doubtfulProseOf, fileAddressOf, lineOf, textOf } from './entries';
import { ownershipTransfer, type EventDisplay } from './event-display';
import { productListPlaceholder, tileBackgroundOrder, type ProductListItem } from './product-list-item';

/** An attendance badge as the badge service gives it, with the identity of the badges' issuer. */
export interface Badge {
  poapNFT: {
    tokenId?: number | string | null;
    owner?: string | null;
    created_date?: unknown;
    event?: Partial<
      Record<'fancy_id' | 'name' | 'description' | 'image_url' | 'event_url' | 'start_date' | 'end_date', unknown>
    > | null;
  };
  identity?: BrandIdentity;
}

export function poapToCertificateDetails({ poapNFT: { event }, identity }: Badge): CertificateDisplay {
  // A deep copy, because the placeholder holds arrays and records that hosts write into. A shallow
  // one would share them among all certificates.
  const placeholder = structuredClone(commonPlaceHolder);
  if (!event?.fancy_id) return placeholder;

  const picture = fileAddressOf(event.image_url);
  const url = textOf(event.event_url);
  // The placeholder fills only what a badge has no source for, such as `model` and `serialNumber`.
  // Brand pictures are set even when empty, so a missing background gives an empty text and not
  // the default image.
  return {
    ...placeholder,
    name: lineOf(event.name) ?? '',
    description: doubtfulProseOf(event.description) ?? '',
    pictures: picture ? [picture] : [],
    links: url ? [{ type: 'website', title: 'Click to see attached link', url }] : [],
    brandName: brandName(identity) ?? '',
    brandLogoHeader: brandImageLogo(identity, brandLogoHeaderOrder),
    brandLogoHeaderReversed: brandImageLogo(identity, brandLogoHeaderReversedOrder),
    certificateBackgroundPicture: brandImageLogo(identity, certificateBackgroundPictureOrder),
    isCertificateValid: true,
    inError: false,
    assetType: 'digitalAsset',
  };
}

export function poapToCertificateListItem({ poapNFT: { event, tokenId }, identity }: Badge): ProductListItem {
  if (!event?.fancy_id) return { ...productListPlaceholder };
  return {
    name: lineOf(event.name) ?? '',
    description: doubtfulProseOf(event.description) ?? '',
    brandName: brandName(identity) ?? '',
    brandLogo: brandImageLogo(identity, brandLogoHeaderOrder),
    imgurl: brandImageLogo(identity, tileBackgroundOrder),
    cornerPicture: fileAddressOf(event.image_url),
    certificateId: String(tokenId ?? productListPlaceholder.certificateId),
    scanned: false,
  };
}

/** The start and the end of the badge's event and, once it has an owner, its transfer; newest first. */
export function poapNFTToEventDisplay({ poapNFT: { event, owner, created_date }, identity }: Badge): EventDisplay[] {
  // The avatar is the issuer's square logo in each entry, also in the transfer. Only `publicKey`
  // changes: it is the issuer's address unless the caller passes another.
  const item = (id: number, title: string, time: number, publicKey = identity?.address) => ({
    id,
    title,
    date: new Date(time),
    avatar: brandImageLogo(identity, ['brandLogoSquare']),
    publicKey,
    detail: { imgurl: fileAddressOf(event?.image_url), description: doubtfulProseOf(event?.description) },
  });
  const name = lineOf(event?.name) ?? '';
  const items = [
    item(0, `${name} starts`, parseBadgeTime(event?.start_date)),
    // The extra millisecond lists the end of a one-day event above its start.
    item(1, `${name} ends`, parseBadgeTime(event?.end_date) + 1),
  ];
  // Needs both an owner and a claim date; here the entry's key is the owner's.
  if (owner && created_date) items.push(item(2, ownershipTransfer, parseBadgeTime(created_date), owner));
  // An unreadable date makes the difference NaN, which `|| 0` turns into "equal", so the stable
  // sort doesn't move that pair.
  return items.sort((left, right) => right.date.getTime() - left.date.getTime() || 0);
}

/** Milliseconds, or NaN. Safari reads neither "15-Jun-2022" nor "2022-06-15 10:00:00" as they come. */
export function parseBadgeTime(date: unknown): number {
  const text = textOf(date) ?? '';
  // "15-Jun-2022" becomes "15 Jun 2022", and "2022-06-20 10:00:00" becomes "2022-06-20T10:00:00".
  // Text of another form reaches the parser unchanged.
  return Date.parse(text.replace(/^(\d+)-([a-z]+)-(\d+)$/i, '$1 $2 $3').replace(/^(\d{4}-\d\d-\d\d) /, '$1T'));
}
