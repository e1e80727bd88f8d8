/** The copies of graphs that local storage holds. They are by far the largest things in there. */

export const GRAPH_CACHE_PREFIX = 'vesk-graph-';
/** Marks a local copy that the server does not have yet, with the time at which it was kept. */
export const UNSAVED_PREFIX = 'vesk-unsaved-graph-';

/** Among the keys of all profiles, those of copies that their servers have as well. */
export function findSpareCopies(keys: string[]): string[] {
  // By its id alone: a copy and its mark may be on their way from one name to another.
  const unsavedIds = new Set(keys.map((key) => idAfter(UNSAVED_PREFIX, key)));
  return keys.filter((key) => {
    const graphId = idAfter(GRAPH_CACHE_PREFIX, key);
    return graphId !== undefined && !unsavedIds.has(graphId);
  });
}

function idAfter(prefix: string, key: string): string | undefined {
  const name = key.replace(/^profile:[^/]+\//, '');
  return name.startsWith(prefix) ? name.slice(prefix.length) : undefined;
}
