// Builds the wallet and prints how fast it is. `npm run bench claim heap` takes only those measurements.
import { runBench } from '../e2e/bench/index.ts';
import { runQuietly } from './tools.ts';

const isBuilt = await runQuietly('build', 'ng', ['build'], { cwd: 'apps/wallet' });
if (!isBuilt || !(await runBench(process.argv.slice(2)))) process.exitCode = 1;
