/** Reads all entries, in parallel, of a list that a contract exposes only by length and index. */
export const readContractList = <Entry>(length: string, read: (index: number) => Promise<Entry>): Promise<Entry[]> =>
  Promise.all(Array.from({ length: Number(length) }, (_, index) => read(index)));
