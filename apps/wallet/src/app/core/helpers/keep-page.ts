let unfinished = 0;

/** Keeps the page from loading itself anew until the work has ended: only this page knows what it has sent. */
export async function keepPage<T>(work: () => Promise<T>): Promise<T> {
  unfinished++;
  return work().finally(() => unfinished--);
}

export const isPageKept = (): boolean => unfinished > 0;
