// The quick part of `npm test`: formatting, lint, types and translations.
import { checkTexts } from './texts.ts';
import { runQuietly } from './tools.ts';

export async function check(): Promise<boolean> {
  const textsPassed = checkTexts();
  const passed = await Promise.all([
    runQuietly('form', 'prettier', ['--check', '--log-level=warn', '--cache', '.']),
    runQuietly('lint', 'eslint', ['--max-warnings=0', '.']),
    runQuietly('types', 'tsc', ['-p', '.']),
    runQuietly('types of the wallet', 'ngc', ['-p', 'apps/wallet/tsconfig.app.json', '--noEmit']),
    runQuietly("types of the wallet's tests", 'ngc', ['-p', 'apps/wallet/tsconfig.spec.json', '--noEmit']),
  ]);
  return textsPassed && passed.every(Boolean);
}

if (import.meta.main && !(await check())) process.exitCode = 1;
