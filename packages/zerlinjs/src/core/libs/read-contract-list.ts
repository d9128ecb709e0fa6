/** The entries of a list that a contract gives one by one, once it has told the length. */
export const readContractList = <Entry>(length: string, read: (index: number) => Promise<Entry>): Promise<Entry[]> =>
  Promise.all(Array.from({ length: Number(length) }, (_, index) => read(index)));
