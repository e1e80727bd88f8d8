/**
 * Runs an asynchronous task for each item, a few at a time: many small files are written and read several times faster
 * that way, and the system allows only so many open ones.
 */
export async function mapInGroups<Item, Result>(
  items: readonly Item[],
  groupSize: number,
  task: (item: Item) => Promise<Result>,
): Promise<Result[]> {
  const results: Result[] = [];
  for (let start = 0; start < items.length; start += groupSize) {
    results.push(...(await Promise.all(items.slice(start, start + groupSize).map(task))));
  }
  return results;
}
