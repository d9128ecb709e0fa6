// Everything that must hold before a change lands. The tests run only if the checks and the builds have passed.
import { provideChromium } from '../e2e/chromium/index.ts';
import { settings } from '../packages/deployment/test/made-up-settings.ts';
import { check } from './check.ts';
import { syncPhones } from './phones.ts';
import { buildBothEditions, run, runQuietly } from './tools.ts';

/** As users of the README do, but with made-up settings and to a folder of its own. A journey opens the result. */
const buildForUsers = (): Promise<boolean> =>
  runQuietly('build for users', 'npm run', ['build', '.cache/production'], { env: settings });

try {
  provideChromium();
} catch (error) {
  console.error((error as Error).message);
  process.exit(1);
}

const steps = await Promise.all([check(), syncPhones(), buildBothEditions(), buildForUsers()]);
if (steps.every(Boolean)) process.exitCode = (await run('vitest', ['run'])) ? 0 : 1;
else {
  console.log('0 passed, 1 failed');
  process.exitCode = 1;
}
