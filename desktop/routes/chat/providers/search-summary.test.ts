import { expect, test } from 'vitest';
import { summarizeSearch } from './search-summary.js';

const APPLIED = { scope: 'global_fallback', filters: { tags: ['trip'] }, mode: 'exact' };

test.each([
  [{ query: 'a' }, { results: [1, 2], appliedFilters: APPLIED }, { count: 2, ...APPLIED }],
  [{ query: 'a' }, [1], { count: 1, scope: 'global', filters: { query: 'a' }, mode: 'hybrid' }],
  [
    { projectId: 'p1', mode: 'exact' },
    null,
    { count: 0, scope: 'scoped', filters: { projectId: 'p1', mode: 'exact' }, mode: 'exact' },
  ],
])('a search for %j that gave %j', (args, result, summary) => {
  expect(summarizeSearch(args, result)).toEqual({
    type: 'search-summary',
    tool: 'memory-search',
    ...summary,
  });
});
