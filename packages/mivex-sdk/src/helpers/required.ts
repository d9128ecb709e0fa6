import { isRecord } from '@zerlin/zerlinjs/kit';

/**
 * Throws `message` itself, not an `Error`, unless `assertion` is exactly true: callers compare the text, or read the
 * record's `code`.
 */
export function required(assertion: unknown, message: unknown): asserts assertion {
  if (assertion === true) return;
  // A room's description can fill the log with megabytes, and anybody could write it.
  const isOfRoom = isRecord(message) && 'content' in message;
  console.error('Error from required:', isOfRoom ? { ...message, content: '…' } : message);
  throw message;
}

export function requiredDefined<Value>(value: Value, message: unknown): asserts value is NonNullable<Value> {
  required(value !== null && value !== undefined, message);
}

/** A list is also of the kind "object". */
export function requiredType(
  value: unknown,
  kind: 'array' | 'object' | 'string' | 'number' | 'boolean',
  message: unknown,
): void {
  required(kind === 'array' ? Array.isArray(value) : typeof value === kind, message);
}
