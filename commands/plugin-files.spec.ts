import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';

const ours = 'apps/wallet/android/app/src/main/java/com/zerlin/wallet';
const secureStorage = '@aparajita/capacitor-secure-storage/android/src/main/java/com/aparajita/capacitor/securestorage';
const preferences = '@capacitor/preferences/android/src/main/java/com/capacitorjs/plugins/preferences';

/** If an update renames the file, our plugin finds no phrase in the old one, and the wallet could write a new phrase. */
it.each([
  ['SecretsOnDiskPlugin', `${secureStorage}/SecureStorage.java`],
  ['PreferencesOnDiskPlugin', `${preferences}/PreferencesConfiguration.java`],
])('%s works on the file in which the library keeps its values', (plugin, library) => {
  const read = (path: string): string => readFileSync(join(import.meta.dirname, '..', path), 'utf8');
  const [, file] = /FILE = ("\w+")/.exec(read(`${ours}/${plugin}.java`))!;
  expect(read(`node_modules/${library}`)).toContain(file);
});
