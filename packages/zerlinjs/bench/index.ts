import { imprintOfLargeDocument } from './imprint.ts';
import { readingCertificates } from './reading.ts';

/** Each reports a ratio or a count, because absolute times differ between machines. */
const measurements = [imprintOfLargeDocument, readingCertificates];

for (const measure of measurements) {
  console.log(await measure());
}
