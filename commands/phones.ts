import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { runQuietly } from './tools.ts';

const wallet = 'apps/wallet';
/** As deep as the wallet's folder, since the phone projects name the plugins by relative paths. */
const copy = '.cache/phones';

/** The committed files that `cap sync` writes. */
const pluginLists = [
  'android/app/capacitor.build.gradle',
  'android/capacitor.settings.gradle',
  'ios/App/CapApp-SPM/Package.swift',
];

const isBuilt = (file: string): boolean => /[\\/](build|\.gradle|DerivedData|public)$/.test(file);

/**
 * Runs `cap sync`, which lists the plugins in the Android and iOS projects, on a copy: it would also put a bundle into
 * them. A list that has changed is copied back, and fails: it must be committed with what caused it.
 */
export async function syncPhones(): Promise<boolean> {
  rmSync(copy, { recursive: true, force: true });
  for (const part of ['android', 'ios', 'package.json', 'capacitor.config.json'])
    cpSync(join(wallet, part), join(copy, part), { recursive: true, filter: (file) => !isBuilt(file) });
  const bundle = join(copy, 'release/app');
  mkdirSync(bundle, { recursive: true });
  writeFileSync(join(bundle, 'index.html'), '<head></head>');

  if (!(await runQuietly('phone projects', 'cap', ['sync'], { cwd: copy }))) return false;
  const changed = pluginLists.filter(
    (file) => !readFileSync(join(wallet, file)).equals(readFileSync(join(copy, file))),
  );
  if (!changed.length) return true;
  for (const file of changed) cpSync(join(copy, file), join(wallet, file));
  console.log(`✗ The phone projects were not up to date. Commit what has changed now:\n${changed.join('\n')}`);
  return false;
}
