/** Local copies of graphs, shared by all windows of the application through local storage. */
export const GRAPH_CACHE_PREFIX = 'vesk-graph-';

/** Empties the cache and tells how many graphs it held. */
export function clearGraphCache(): number {
  const keys = Object.keys(localStorage).filter((key) => key.startsWith(GRAPH_CACHE_PREFIX));
  for (const key of keys) localStorage.removeItem(key);
  return keys.length;
}

export function invalidateGraphCache(graphId: string): void {
  localStorage.removeItem(GRAPH_CACHE_PREFIX + graphId);
}
