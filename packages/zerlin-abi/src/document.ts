import type { Abi, AbiFunction, AbiParameter } from 'viem';

type Entry = Extract<Abi[number], { type: 'function' | 'event' | 'constructor' }>;

/**
 * Adds to each ABI entry the fields that the contracts' published JSON ABIs have.
 *
 * Newer ABIs have an `internalType` on each parameter; older ones have `constant` and `payable` instead.
 * Pass `sourceTypes` for a newer one: internal types that differ, by parameter name (by function if unnamed).
 */
export function document<const Entries extends readonly Entry[]>(
  entries: Entries,
  sourceTypes?: Readonly<Record<string, string>>,
): Entries {
  const complete = entries.map((entry) => {
    const parameter = ({ type, name = '' }: AbiParameter) => {
      const typed = name || ('name' in entry ? entry.name : '');
      return { name, type, ...(sourceTypes && { internalType: sourceTypes[typed] ?? type }) };
    };
    switch (entry.type) {
      case 'function':
        return {
          ...entry,
          inputs: entry.inputs.map(parameter),
          outputs: entry.outputs.map(parameter),
          ...(!sourceTypes && { constant: isRead(entry), payable: false }),
        };
      case 'event':
        return {
          ...entry,
          inputs: entry.inputs.map((input) => ({ indexed: !!input.indexed, ...parameter(input) })),
          anonymous: false,
        };
      case 'constructor':
        return { ...entry, inputs: entry.inputs.map(parameter), ...(!sourceTypes && { payable: false }) };
    }
  });
  return complete as readonly unknown[] as Entries;
}

const isRead = ({ stateMutability }: AbiFunction): boolean => stateMutability === 'view' || stateMutability === 'pure';
