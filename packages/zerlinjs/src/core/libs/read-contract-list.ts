/** A node that names a longer list would make the reader run out of memory. */
const maxLength = 50_000;

/** Reads a contract's list, of which `length` is known, entry by entry and in parallel. */
export async function readContractList<Entry>(
  length: string,
  read: (index: number) => Promise<Entry>,
): Promise<Entry[]> {
  if (Number(length) > maxLength) throw new Error(`A list of ${length} entries is too long to read`);
  return Promise.all(Array.from({ length: Number(length) }, (_, index) => read(index)));
}
