/** Without a limit, a node that reports a huge length would make the reader run out of memory. */
const maxLength = 50_000;

/** Reads all entries, in parallel, of a list that a contract exposes only by length and index. */
export async function readContractList<Entry>(
  length: string,
  read: (index: number) => Promise<Entry>,
): Promise<Entry[]> {
  if (Number(length) > maxLength) throw new Error(`A list of ${length} entries is too long to read`);
  return Promise.all(Array.from({ length: Number(length) }, (_, index) => read(index)));
}
