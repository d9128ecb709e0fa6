// Everything that must hold before a change lands. The tests run only if the checks and the builds have passed.
// `npm test links` runs only the tests with "links" in the file's path, and builds only the wallet that journeys open:
// `production.spec.ts` and `editions.spec.ts` then look at what the last whole run has built for users.
import { provideChromium } from '../e2e/chromium/index.ts';
import { settings } from '../packages/deployment/test/made-up-settings.ts';
import { check } from './check.ts';
import { syncPhones } from './phones.ts';
import { buildBothEditions, run, runQuietly } from './tools.ts';

/** Builds as the README tells users to, but with made-up settings and to its own folder. A journey opens the result. */
const buildForUsers = (): Promise<boolean> =>
  runQuietly('build for users', 'npm run', ['build', '.cache/production'], { env: settings });

try {
  provideChromium();
} catch (error) {
  console.error((error as Error).message);
  process.exit(1);
}

const filter = process.argv.slice(2);
const steps = await Promise.all([
  buildBothEditions(),
  ...(filter.length ? [] : [check(), syncPhones(), buildForUsers()]),
]);
if (steps.every(Boolean)) process.exitCode = (await run('vitest', ['run', ...filter])) ? 0 : 1;
else {
  console.log('0 passed, 1 failed');
  process.exitCode = 1;
}
