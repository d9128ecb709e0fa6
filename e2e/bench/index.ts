import { claim } from './claim.ts';
import { collection } from './collection.ts';
import { firstScreen } from './first-screen.ts';
import { heap } from './heap.ts';
import { messages } from './messages.ts';
import { passport } from './passport.ts';
import { describeRow, mergeRounds, type Row } from './row.ts';
import { cpuSlowdown, delay, openStage, thisBuild, type Stage } from './stage.ts';
import { restart } from './restart.ts';
import { start } from './start.ts';
import { waits } from './waits.ts';
import { webEdition } from './web-edition.ts';

/** Prepares what is measured, and returns a function that measures it once. */
type Measurement = (stage: Stage) => Promise<() => Promise<Row[]>>;

/** To add a measurement, write a file like `claim.ts` and name it here. */
const measurements: Record<string, Measurement> = {
  passport,
  claim,
  waits,
  start,
  restart,
  collection,
  messages,
  heap,
  'first-screen': firstScreen,
  'web-edition': webEdition,
};

/** These are measured once, and all others three times. */
const measuredOnce = ['waits', 'restart', 'heap'];

/**
 * Prints the rows of the named measurements, or of all. With the `apps/wallet` of another build, it measures both in
 * turns and compares them. False if a measurement could not be taken; a missed limit is only marked.
 */
export async function runBench(names: string[], otherBuild?: string): Promise<boolean> {
  console.log(`Every sandbox request is ${delay} ms late, and the CPU is ${cpuSlowdown} times slower.`);
  const builds = otherBuild ? [thisBuild, otherBuild] : [thisBuild];
  let isComplete = true;
  for (const name of names.length ? names : Object.keys(measurements)) {
    const prepare = measurements[name];
    if (!prepare) throw new Error(`There is no measurement ${name}, only ${Object.keys(measurements).join(', ')}`);
    await using stage = await openStage(builds);
    try {
      const measure = await prepare(stage);
      const rounds = builds.map((): Row[][] => []);
      while (rounds[0]!.length < (measuredOnce.includes(name) ? 1 : 3)) {
        for (const [index, build] of builds.entries()) {
          stage.use(build);
          rounds[index]!.push(await measure());
        }
      }
      const [rows, otherRows] = rounds.map(mergeRounds);
      for (const [index, row] of rows!.entries()) console.log(describeRow(row, otherRows?.[index]));
    } catch (error) {
      console.error(`✗ ${name} could not be measured:`, error);
      isComplete = false;
    }
  }
  return isComplete;
}
