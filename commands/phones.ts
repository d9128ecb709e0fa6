import { spawnSync } from 'node:child_process';
import { runQuietly } from './tools.ts';

const changes = (...options: string[]): string =>
  spawnSync('git', ['diff', ...options, '--', 'apps/wallet/android', 'apps/wallet/ios'], { encoding: 'utf8' }).stdout;

/**
 * Brings the build and the plugins into the Android and the iOS project.
 * What that writes into their tracked files belongs to the change that made it necessary, so it must not be new here.
 */
export async function syncPhones(): Promise<boolean> {
  const before = changes();
  if (!(await runQuietly('phone projects', 'cap', ['sync'], { cwd: 'apps/wallet' }))) return false;
  if (changes() === before) return true;
  console.log(`✗ The phone projects were not up to date. Commit what has changed now:\n${changes('--name-only')}`);
  return false;
}
