// Builds the wallet and prints how fast it is. `npm run bench claim heap` takes only those measurements.
// `npm run bench -- claim --against ../before/apps/wallet` compares it with the build that lies there.
// `npm run bench film` films the way from a code to the collection.
import { parseArgs } from 'node:util';
import { runBench } from '../e2e/bench/index.ts';
import { filmMainRoad } from '../e2e/bench/main-road.ts';
import { provideChromium } from '../e2e/chromium/index.ts';
import { buildBothEditions } from './tools.ts';

const { positionals, values } = parseArgs({ allowPositionals: true, options: { against: { type: 'string' } } });
provideChromium();
const isBuilt = await buildBothEditions();
if (isBuilt && positionals[0] === 'film') await filmMainRoad();
else if (!isBuilt || !(await runBench(positionals, values.against))) process.exitCode = 1;
