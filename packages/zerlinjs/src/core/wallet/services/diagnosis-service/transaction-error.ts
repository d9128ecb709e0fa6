/*
 * Recognises node errors by the text of a failed transaction's message and turns a match into a
 * diagnosis record. Every test goes through `getErrorMessage`, which gives '' when it finds no
 * text, so null, a number or a bare string matches nothing.
 */
import type { DiagnosisRecord } from '../../../../models/diagnosis.ts';

/** Node errors unrelated to the contract: [text in the node's message, our code, our message]. */
const known = [
  ['AlreadyKnown', 'transaction.alreadyKnown', 'This transaction has already been sent.'],
  [
    'FeeTooLowToCompete',
    'transaction.tooLowToCompete',
    'A transaction with same nonce has already been sent and is pending. To Cancel use cancel method',
  ],
  ['OldNonce', 'transaction.nonceTooLow', 'The nonce is too low.'],
] as const;

interface Failure {
  error?: { message?: unknown };
  message?: unknown;
}

/** The message of an error, or of the node error that it wraps as `error`. */
export function getErrorMessage(rawError: unknown): string {
  if (typeof rawError !== 'object' || rawError === null) return '';
  const { error, message } = rawError as Failure;
  // A wrapped `error` wins even without a message: { error: {}, message: 'OldNonce' } gives ''.
  const text = error ? error.message : message;
  return typeof text === 'string' ? text : '';
}

/**
 * True for plain objects that have a message, too, and false for an `Error` whose message is
 * empty.
 */
export const isErrorInstance = (rawError: unknown): boolean => getErrorMessage(rawError) !== '';
export const isAlreadyKnown = (rawError: unknown): boolean => getErrorMessage(rawError).includes('AlreadyKnown');
export const isAlreadyTxWithSameNonce = (rawError: unknown): boolean =>
  getErrorMessage(rawError).includes('FeeTooLowToCompete');
export const isNonceTooLow = (rawError: unknown): boolean => getErrorMessage(rawError).includes('OldNonce');

export function tryFindErrorFromErrorPayload(rawError: unknown): DiagnosisRecord | undefined {
  // Case matters, and the first entry of `known` wins: 'AlreadyKnown, OldNonce' gives
  // 'transaction.alreadyKnown'.
  const found = known.find(([name]) => getErrorMessage(rawError).includes(name));
  // `isTrue` says here that the node error did occur, whereas a check explains a failure with
  // false.
  return found && { isTrue: true, rawValue: rawError, message: found[2], code: found[1] };
}
