import { claim } from './claim.ts';
import { collection } from './collection.ts';
import { firstScreen } from './first-screen.ts';
import { heap } from './heap.ts';
import { messages } from './messages.ts';
import { passport } from './passport.ts';
import { format, type Row } from './row.ts';
import { cpuSlowdown, delay, openStage, type Stage } from './stage.ts';
import { webEdition } from './web-edition.ts';

/** To add a measurement, write a file like `claim.ts` and name it here. */
const measurements: Record<string, (stage: Stage) => Promise<Row[]>> = {
  passport,
  claim,
  collection,
  messages,
  heap,
  'first-screen': firstScreen,
  'web-edition': webEdition,
};

/** Prints the rows of the named measurements, or of all. False if one could not be taken; a missed limit is only marked. */
export async function runBench(names: string[]): Promise<boolean> {
  console.log(`Every sandbox request is ${delay} ms late, and the CPU is ${cpuSlowdown} times slower.`);
  let isComplete = true;
  for (const name of names.length ? names : Object.keys(measurements)) {
    const measure = measurements[name];
    if (!measure) throw new Error(`There is no measurement ${name}, only ${Object.keys(measurements).join(', ')}`);
    await using stage = await openStage();
    try {
      for (const row of await measure(stage)) console.log(format(row));
    } catch (error) {
      console.error(`✗ ${name} could not be measured:`, error);
      isComplete = false;
    }
  }
  return isComplete;
}
