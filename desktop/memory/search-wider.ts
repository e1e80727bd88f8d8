import type { SearchOptions } from '#store/search/search-filters.js';

/** How far a search had to go. */
export type SearchScope = 'global' | 'scoped' | 'global_fallback' | 'unfiltered_fallback';

/** Leaves out the project, then the other filters, until something is found. */
export async function searchWider<Memory>(
  options: SearchOptions,
  find: (options: SearchOptions) => Promise<Memory[]>,
): Promise<{ scope: SearchScope; found: Memory[] }> {
  const { projectId, ...unscoped } = options;
  const { type, tags, ...unfiltered } = unscoped;
  const attempts: [SearchScope, SearchOptions][] = [[projectId ? 'scoped' : 'global', options]];
  if (projectId) attempts.push(['global_fallback', unscoped]);
  if (type || tags) attempts.push(['unfiltered_fallback', unfiltered]);

  let [scope] = attempts[0]!;
  let found: Memory[] = [];
  for (const [nextScope, wanted] of attempts) {
    scope = nextScope;
    found = await find(wanted);
    if (found.length > 0) break;
  }
  return { scope, found };
}
