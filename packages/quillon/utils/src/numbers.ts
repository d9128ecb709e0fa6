/** The number that the value's text begins with, or 0. */
export const toFloat = (value: unknown): number => parseFloat(String(value)) || 0;

/** Parses the leading integer; 0 if there is none, or for a number above `MAX_SAFE_INTEGER`. */
export function toInteger(value: unknown): number {
  if (typeof value === 'number' && value > Number.MAX_SAFE_INTEGER) return 0;
  return value === true ? 1 : parseInt(String(value)) || 0;
}

export const toSeconds = (milliseconds: unknown): number => toInteger(String(toFloat(milliseconds) / 1000));
