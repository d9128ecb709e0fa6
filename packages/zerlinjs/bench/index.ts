import { imprintOfLargeDocument } from './imprint.ts';

/** Each measures one thing and says it in a line, as a ratio: times differ from machine to machine. */
const measurements = [imprintOfLargeDocument];

for (const measure of measurements) {
  console.log(await measure());
}
