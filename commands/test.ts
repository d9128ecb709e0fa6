// Everything that must hold before a change lands. Stops at the first step that fails.
import { findChromium } from '../e2e/chromium.ts';
import { check } from './check.ts';
import { syncPhones } from './phones.ts';
import { buildBothEditions, run } from './tools.ts';

try {
  findChromium();
} catch (error) {
  console.error((error as Error).message);
  process.exit(1);
}

if (!(await check()) || !(await buildBothEditions()) || !(await syncPhones())) {
  console.log('0 passed, 1 failed');
  process.exit(1);
}
process.exitCode = (await run('vitest', ['run'])) ? 0 : 1;
