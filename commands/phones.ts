import { spawnSync } from 'node:child_process';
import { cpSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { runQuietly } from './tools.ts';

const wallet = 'apps/wallet';
/** As deep as the wallet's folder, since the phone projects name the plugins by relative paths. */
const copy = '.cache/phones';

/**
 * Runs `cap sync`, which lists the plugins in the Android and iOS projects, on a copy: it would also put a bundle into
 * them. What it changes in a tracked file is copied back, and fails: it must be committed with what caused it.
 */
export async function syncPhones(): Promise<boolean> {
  const { stdout } = spawnSync('git', ['ls-files', 'android', 'ios'], { cwd: wallet, encoding: 'utf8' });
  const projects = stdout.split('\n').filter((file) => file && existsSync(join(wallet, file)));
  rmSync(copy, { recursive: true, force: true });
  for (const file of [...projects, 'package.json', 'capacitor.config.json'])
    cpSync(join(wallet, file), join(copy, file));
  const bundle = join(copy, 'release/app');
  mkdirSync(bundle, { recursive: true });
  writeFileSync(join(bundle, 'index.html'), '<head></head>');

  if (!(await runQuietly('phone projects', 'cap', ['sync'], { cwd: copy }))) return false;
  const changed = projects.filter((file) => !readFileSync(join(wallet, file)).equals(readFileSync(join(copy, file))));
  if (!changed.length) return true;
  for (const file of changed) cpSync(join(copy, file), join(wallet, file));
  console.log(`✗ The phone projects were not up to date. Commit what has changed now:\n${changed.join('\n')}`);
  return false;
}
