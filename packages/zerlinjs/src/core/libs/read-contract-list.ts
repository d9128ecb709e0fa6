import { mapWithLimit } from './promise/map-with-limit.ts';

/** Without a limit, a node that reports a huge length would make the reader run out of memory. */
const maxLength = 50_000;
/** Concurrency limit: a browser refuses thousands of requests at once, and starting them takes long. */
const entriesAtOnce = 20;

/** Reads all entries of a list that a contract exposes only by length and index. */
export async function readContractList<Entry>(
  length: string,
  read: (index: number) => Promise<Entry>,
): Promise<Entry[]> {
  if (Number(length) > maxLength) throw new Error(`A list of ${length} entries is too long to read`);
  return mapWithLimit([...Array(Number(length)).keys()], entriesAtOnce, read);
}
