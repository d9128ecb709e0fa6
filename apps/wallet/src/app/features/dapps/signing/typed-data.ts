import type { TypedDataDefinition } from 'viem';
import * as v from 'valibot';

/**
 * What is signed joins the members' names and types by these characters: with them in a name, one signature could cover
 * two different contents, of which the user would see the harmless one.
 */
const MemberName = v.pipe(v.string(), v.regex(/^[^(),]*$/));

/** viem signs no others. The question shows this name in bold, where a sentence would pass for the wallet's own. */
const TypeName = v.pipe(v.string(), v.regex(/^[\w$:]+$/));

const Struct = v.record(v.string(), v.unknown());
const TypedData = v.object({
  domain: v.optional(Struct, {}),
  types: v.record(TypeName, v.array(v.object({ name: MemberName, type: v.string() }))),
  primaryType: v.optional(TypeName),
  message: Struct,
});

/**
 * Reads EIP-712 data from a dApp. Throws for what would be signed differently from what it says, and for another chain
 * than the given one.
 */
export function readTypedData(given: unknown, chainId?: number): TypedDataDefinition<Record<string, unknown>, string> {
  const result = v.safeParse(TypedData, given, { abortEarly: true });
  if (!result.success) throw new Error('This is no typed data');
  const { domain, types, message, primaryType = primaryTypeOf(types) } = result.output;

  // The standard asks this of a wallet: a signature for another chain could move what the user has there.
  if (chainId !== undefined && domain['chainId'] != null && Number(domain['chainId']) !== chainId) {
    throw new Error(`This typed data is for chain ${String(domain['chainId'])}, not for ${chainId}`);
  }
  if (hasInexactNumber([domain, message])) throw new Error('This typed data has a number that JSON has rounded');
  return { domain, types, message, primaryType };
}

/** The one type that no other uses. */
function primaryTypeOf(types: Record<string, readonly { type: string }[]>): string {
  const names = Object.keys(types).filter((name) => name !== 'EIP712Domain');
  const used = new Set(
    names.flatMap((name) => types[name]!.map(({ type }) => type.split('[')[0]!).filter((type) => type !== name)),
  );
  const roots = names.filter((name) => !used.has(name));
  if (roots.length !== 1) throw new Error('This typed data does not say which of its types it is');
  return roots[0]!;
}

function hasInexactNumber(value: unknown): boolean {
  if (typeof value === 'number') return !Number.isSafeInteger(value);
  return typeof value === 'object' && value !== null && Object.values(value).some(hasInexactNumber);
}
