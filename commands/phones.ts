import { spawnSync } from 'node:child_process';
import { runQuietly } from './tools.ts';

const gitDiff = (...options: string[]): string =>
  spawnSync('git', ['diff', ...options, '--', 'apps/wallet/android', 'apps/wallet/ios'], { encoding: 'utf8' }).stdout;

/**
 * Runs `cap sync`, which copies the build and the plugins into the Android and iOS projects.
 * Fails if that changes a tracked file: such a change must be committed with the change that caused it.
 */
export async function syncPhones(): Promise<boolean> {
  const before = gitDiff();
  if (!(await runQuietly('phone projects', 'cap', ['sync'], { cwd: 'apps/wallet' }))) return false;
  if (gitDiff() === before) return true;
  console.log(`✗ The phone projects were not up to date. Commit what has changed now:\n${gitDiff('--name-only')}`);
  return false;
}
