import { imprintOfLargeDocument } from './imprint.ts';
import { readingCertificates } from './reading.ts';

/** Each says what it measured as a ratio or a count: times differ from machine to machine. */
const measurements = [imprintOfLargeDocument, readingCertificates];

for (const measure of measurements) {
  console.log(await measure());
}
