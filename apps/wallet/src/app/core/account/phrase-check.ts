import { UnavailableStoreError } from './store-errors';

/**
 * Loads the test of a recovery phrase's words and checksum; the first screen does without the word list. A failed
 * download says nothing about the stored phrase, so it must not look like an unreadable one.
 */
export async function loadPhraseCheck(): Promise<(text: string) => boolean> {
  try {
    return (await import('./word-list')).isValidPhrase;
  } catch (error) {
    throw new UnavailableStoreError(error);
  }
}
