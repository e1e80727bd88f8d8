import type { SearchProblem } from '#shared/news/news.js';

/** What the user reads of each. */
export const SEARCH_PROBLEMS: Record<SearchProblem, string> = {
  'refused-key':
    'The search service does not accept your key. Enter it anew, or remove it: then the news are searched without one.',
  'used-up-key':
    'Your search key is used up for now. Scan again later, or remove it: then the news are searched without one.',
  unreachable: 'No search service answered. Check your connection, then scan again.',
};

/** From an error such as "Tavily error 401". */
export function nameSearchProblem(error: string): SearchProblem {
  const status = Number(/ (\d{3})$/.exec(error)?.[1]);
  if (status === 401 || status === 403) return 'refused-key';
  // The service has codes of its own for a plan that is spent.
  if ([402, 429, 432, 433].includes(status)) return 'used-up-key';
  return 'unreachable';
}
