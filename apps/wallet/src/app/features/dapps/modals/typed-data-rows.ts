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

/**
 * What a signature of this EIP-712 data covers, line by line. A member that the types don't declare is not signed, so it
 * is not shown either. Undefined for what can't be signed or is too long to be shown.
 */
export function typedDataRows(json: string): TypedDataRow[] | undefined {
  try {
    const { domain, types, message, primaryType } = readTypedData(JSON.parse(json));
    const allTypes: Types = { EIP712Domain: getTypesForEIP712Domain({ domain }), ...types };
    const rows = [
      ...rowsOf(allTypes, 'EIP712Domain', 'domain', domain),
      ...(primaryType === 'EIP712Domain' ? [] : rowsOf(allTypes, primaryType, primaryType, message)),
    ];
    return rows.length > mostRows ? undefined : rows;
  } catch {
    return undefined;
  }
}

function rowsOf(types: Types, type: string, name: string, value: unknown, depth = 0): TypedDataRow[] {
  const heading = { depth, name: showHidden(name) };
  const members = types[type];
  if (members) {
    const struct = value as Readonly<Record<string, unknown>>;
    const rows = members.flatMap((member) => rowsOf(types, member.type, member.name, struct[member.name], depth + 1));
    return [heading, ...rows];
  }
  const itemType = /^(.*)\[\d*\]$/.exec(type)?.[1];
  if (itemType) {
    const items = value as readonly unknown[];
    if (!items.length) return [{ ...heading, value: '[]' }];
    return items.flatMap((item, index) => rowsOf(types, itemType, `${name} ${index + 1}`, item, depth));
  }
  return [{ ...heading, value: showHidden(textOf(type, value)) }];
}

const textOf = (type: string, value: unknown): string =>
  /^u?int/.test(type) ? BigInt(value as string).toString() : typeof value === 'string' ? value : JSON.stringify(value);
