import { getTypesForEIP712Domain } from 'viem';
import { readTypedData } from '../signing/typed-data';
import { showHidden } from './readable-text';

/** A line of typed data. One without a value is the heading of the deeper lines after it. */
export interface TypedDataRow {
  depth: number;
  name: string;
  value?: string;
}

type Types = Partial<Record<string, readonly { name: string; type: string }[]>>;

/** With many more, a phone stands still for a minute. */
const mostRows = 5000;
/** Each struct is hashed together with its types, which takes seconds if both are many. */
const longestTypes = 50_000;
const longestName = 1000;
/** Counted over all rows: the same long value can stand in each of them. */
const mostCharacters = 1_000_000;

/**
 * What a signature of this EIP-712 data covers, line by line. A member that the types don't declare is not signed, so it
 * is not shown either. Undefined for what can't be signed or is too long to be shown.
 */
export function typedDataRows(json: string): TypedDataRow[] | undefined {
  try {
    const { domain, types, message, primaryType } = readTypedData(JSON.parse(json));
    if (JSON.stringify(types).length > longestTypes) return undefined;
    const rows = new Rows({ EIP712Domain: getTypesForEIP712Domain({ domain }), ...types });
    rows.add('EIP712Domain', 'domain', domain);
    if (primaryType !== 'EIP712Domain') rows.add(primaryType, primaryType, message);
    return rows.all;
  } catch {
    return undefined;
  }
}

/** Whether the domain names a contract. By the signature, that may take what a call of it could. */
export function isForContract([, ...rows]: readonly TypedDataRow[]): boolean {
  const message = rows.findIndex(({ depth }) => !depth);
  const domain = message < 0 ? rows : rows.slice(0, message);
  return domain.some(({ name }) => name === 'verifyingContract');
}

class Rows {
  readonly all: TypedDataRow[] = [];
  private characters = 0;
  private readonly types: Types;

  constructor(types: Types) {
    this.types = types;
  }

  /** Throws as soon as there are too many: types that name each other can make billions of rows of a short text. */
  add(type: string, name: string, value: unknown, depth = 0): void {
    const members = this.types[type];
    const itemType = /^(.*)\[\d*\]$/.exec(type)?.[1];
    if (members) {
      this.push({ depth, name });
      const struct = value as Readonly<Record<string, unknown>>;
      for (const member of members) this.add(member.type, member.name, struct[member.name], depth + 1);
    } else if (itemType === undefined) {
      this.push({ depth, name, value: textOf(type, value) });
    } else {
      const items = value as readonly unknown[];
      if (!items.length) this.push({ depth, name, value: '[]' });
      for (const [index, item] of items.entries()) this.add(itemType, `${name} ${index + 1}`, item, depth);
    }
  }

  private push({ depth, name, value }: TypedDataRow): void {
    this.characters += name.length + (value?.length ?? 0);
    const isTooLong = name.length > longestName || this.characters > mostCharacters || this.all.length === mostRows;
    if (isTooLong) throw new Error('This typed data is too long');
    this.all.push({ depth, name: showHidden(name), ...(value !== undefined && { value: showHidden(value) }) });
  }
}

const textOf = (type: string, value: unknown): string =>
  /^u?int/.test(type) ? BigInt(value as string).toString() : typeof value === 'string' ? value : JSON.stringify(value);
