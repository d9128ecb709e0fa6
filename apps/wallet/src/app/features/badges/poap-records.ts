import type { IdentityDocument } from '@zerlin/zerlinjs';
import { isSameAddress } from '@zerlin/zerlinjs/addresses';
import * as v from 'valibot';

export const Id = v.union([v.number(), v.string()]);

/** A member that is absent if it has another type. The API gives null for what it does not have. */
const lenient = <Schema extends v.GenericSchema>(schema: Schema) =>
  v.optional(v.fallback(v.optional(schema), undefined));
const text = lenient(v.string());

/** A badge, or the record of its claim link. */
export const PoapNft = v.looseObject({
  tokenId: lenient(Id),
  /** The id of the claim link's record. */
  id: lenient(Id),
  qr_hash: text,
  /** To be sent back with the claim. */
  secret: text,
  claimed: lenient(v.boolean()),
  /** The holder. Some replies name it `owner`. */
  beneficiary: text,
  owner: text,
  created_date: text,
  event: v.looseObject({
    id: lenient(Id),
    fancy_id: text,
    name: text,
    description: text,
    image_url: text,
    event_url: text,
    start_date: text,
    end_date: text,
  }),
});
export type PoapNft = v.InferOutput<typeof PoapNft>;

/** Undefined for a record without an event, which is no badge. */
export const PossibleBadge = v.union([
  PoapNft,
  v.pipe(
    v.looseObject({ event: v.nullish(v.undefined()) }),
    v.transform(() => undefined),
  ),
]);

/** Whether the badge belongs to the wallet. Undefined if the record names no holder. */
export function isHeldBy({ beneficiary, owner }: PoapNft, address?: string): boolean | undefined {
  const holder = beneficiary ?? owner;
  return holder === undefined ? undefined : isSameAddress(holder, address);
}

/** The identity under which the badges are shown as a collection. */
export interface PoapIdentity {
  data: IdentityDocument;
  address: string;
}

export const ClaimReply = v.looseObject({ queue_uid: lenient(Id) });
export type ClaimReply = v.InferOutput<typeof ClaimReply>;

/** The claim is done when `status` is "finish", in any letter case. */
export const QueueStatus = v.looseObject({ status: v.string() });
export type QueueStatus = v.InferOutput<typeof QueueStatus>;
