import { UnavailableStoreError } from './store-errors';

/** The SDK opens a phrase whatever its letter case and white space. An earlier version has stored such phrases. */
export const normalizePhrase = (text: string): string => text.trim().toLowerCase().split(/\s+/).join(' ');

/**
 * Loads the test of a recovery phrase's words and checksum, whose word list is too large for the first screen. A failed
 * download says nothing about the stored phrase, so it must not look like an unreadable one.
 */
export async function loadPhraseCheck(): Promise<(text: string) => boolean> {
  try {
    return (await import('./word-list')).isValidPhrase;
  } catch (error) {
    throw new UnavailableStoreError(error);
  }
}
