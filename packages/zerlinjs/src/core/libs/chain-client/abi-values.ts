import type { AbiParameter } from 'viem';

/** Converts an argument for viem: integers, given as numbers or decimal strings, become bigints. */
export function toAbi(value: unknown, { type }: AbiParameter): unknown {
  if (type.endsWith(']')) {
    const member = { type: type.slice(0, type.lastIndexOf('[')) };
    return (value as unknown[]).map((entry) => toAbi(entry, member));
  }
  return /^u?int/.test(type) ? BigInt(value as string) : value;
}

/** Numbers become decimal text, whatever their size. */
export function fromAbi(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(fromAbi);
  return typeof value === 'bigint' || typeof value === 'number' ? String(value) : value;
}

/** Several values, by position and by name. */
export function namedValues(values: readonly unknown[], parameters: readonly AbiParameter[]): Record<string, unknown> {
  const record: Record<string, unknown> = {};
  values.forEach((value, position) => {
    record[position] = fromAbi(value);
    const name = parameters[position]?.name;
    if (name) record[name] = fromAbi(value);
  });
  return record;
}
