/** Ignores letter case, which is only a checksum. False if an address is missing. */
export const isSameAddress = (one: string | undefined, other: string | undefined): boolean =>
  one !== undefined && one.toLowerCase() === other?.toLowerCase();

export const addressPattern = /^0x[0-9a-fA-F]{40}$/;

export const isAddress = (value: unknown): boolean => typeof value === 'string' && addressPattern.test(value);

/** Contracts return all zeros for an address, key or imprint that is not set. */
export const isUnset = (value?: string): boolean => !value || /^0x0*$/.test(value);
