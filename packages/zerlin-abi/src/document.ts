import type { Abi, AbiFunction, AbiParameter } from 'viem';

type Entry = Extract<Abi[number], { type: 'function' | 'event' | 'constructor' }>;

/**
 * Gives each entry all members that the contracts' published documents have.
 *
 * Newer documents tell each parameter's type in the contract's source, older ones have members of their own instead.
 * `sourceTypes` marks a newer one: it holds the types that differ, by parameter or, where that has no name, by function.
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
