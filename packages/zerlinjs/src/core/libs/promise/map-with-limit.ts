/** Runs `task` for every item, at most `limit` at a time; the results keep the items' order. */
export async function mapWithLimit<Item, Result>(
  items: readonly Item[],
  limit: number,
  task: (item: Item) => Promise<Result>,
): Promise<Result[]> {
  const results: Result[] = [];
  const waiting = items.entries();
  const work = async () => {
    for (const [position, item] of waiting) results[position] = await task(item);
  };
  await Promise.all(Array.from({ length: limit }, work));
  return results;
}
