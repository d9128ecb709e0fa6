// The quick part of `npm test`: formatting, lint, types, translations and packages.
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { checkPackages } from './packages.ts';
import { checkTexts } from './texts.ts';
import { runQuietly } from './tools.ts';

const lintAll = (...options: string[]): Promise<boolean> =>
  runQuietly('lint', 'eslint', ['--max-warnings=0', ...options, '.']);

/**
 * Lints only the files that have changed since they last passed. Some rules read types, and so miss what a change breaks
 * in the files that import it: `npm test` lints them all.
 */
async function lintChanged(): Promise<boolean> {
  const cache = '.cache/eslint.json';
  const before = existsSync(cache) ? readFileSync(cache) : '';
  const passed = await lintAll('--cache', `--cache-location=${cache}`);
  // ESLint caches failures too, and would repeat one that was then mended in an imported file.
  if (!passed && existsSync(cache)) writeFileSync(cache, before);
  return passed;
}

export async function check(lint: () => Promise<boolean> = lintAll): Promise<boolean> {
  const passedAtOnce = [checkTexts(), checkPackages()];
  const passed = await Promise.all([
    runQuietly('form', 'prettier', ['--check', '--log-level=warn', '--cache', '.']),
    lint(),
    runQuietly('types', 'tsc', ['-p', '.']),
    runQuietly('types of the wallet', 'ngc', ['-p', 'apps/wallet/tsconfig.app.json', '--noEmit']),
    runQuietly("types of the wallet's tests", 'ngc', ['-p', 'apps/wallet/tsconfig.spec.json', '--noEmit']),
  ]);
  return [...passedAtOnce, ...passed].every(Boolean);
}

if (import.meta.main && !(await check(lintChanged))) process.exitCode = 1;
