/** Their letter case is only a checksum. */
export const isSameAddress = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

/** An address, a key or an imprint that the chain does not have comes as zeros. */
export const isUnset = (value?: string): boolean => !value || /^0x0*$/.test(value);
