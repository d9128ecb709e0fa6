// Builds the wallet and prints how fast it is. `npm run bench claim heap` takes only those measurements.
import { runBench } from '../e2e/bench/index.ts';
import { provideChromium } from '../e2e/chromium/index.ts';
import { buildBothEditions } from './tools.ts';

provideChromium();
if (!(await buildBothEditions()) || !(await runBench(process.argv.slice(2)))) process.exitCode = 1;
