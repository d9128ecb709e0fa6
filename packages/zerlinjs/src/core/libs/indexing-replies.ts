import * as v from 'valibot';
import { addressPattern } from './addresses.ts';

const Address = v.pipe(v.string(), v.regex(addressPattern));
const WholeNumber = v.pipe(v.number(), v.safeInteger(), v.minValue(0));
const Id = v.union([WholeNumber, v.pipe(v.string(), v.digits())]);
const Seconds = v.union([v.number(), v.pipe(v.string(), v.digits(), v.transform(Number))]);
const EventArguments = v.looseObject({
  _from: v.optional(Address),
  _to: v.optional(Address),
  _tokenId: v.optional(Id),
  _messageId: v.optional(Id),
});

/** The forms of the indexing service's replies, as far as the SDK reads them. */
export const replies = {
  owner: Address,
  certificates: v.array(v.looseObject({ tokenId: Id })),
  /** Each event has the arguments by which the list was filtered. */
  events: (filtered: string[]) =>
    v.array(
      v.looseObject({
        returnValues: v.pipe(
          EventArguments,
          v.check((values) => filtered.every((name) => name in values)),
        ),
        blockNumber: WholeNumber,
        transactionHash: v.string(),
        timestamp: v.nullish(Seconds),
      }),
    ),
  sentMessages: v.array(v.looseObject({ returnValues: v.looseObject({ _messageId: Id }) })),
  identityURI: v.string(),
};

/** Throws for a reply of another form, such as a web page with status 200. The error does not quote the reply. */
export function checkReply<Schema extends v.GenericSchema>(schema: Schema, reply: unknown): v.InferOutput<Schema> {
  const { success, output } = v.safeParse(schema, reply, { abortEarly: true });
  if (!success) throw new Error('The indexing service gave a malformed reply');
  return output;
}
