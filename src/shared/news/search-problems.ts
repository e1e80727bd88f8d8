import type { SearchProblem } from './news.js';

/** What the user reads of each. */
export const SEARCH_PROBLEMS: Record<SearchProblem, string> = {
  'refused-key':
    'The search service does not accept your key. Enter it anew, or remove it: then the news are searched without one.',
  'used-up-key':
    'Your search key is used up for now. Scan again later, or remove it: then the news are searched without one.',
  unreachable: 'No search service answered. Check your connection, then scan again.',
};

/** Stands before one of them where other searches have brought something. */
export const SOME_NOT_SEARCHED = 'Not all of your interests could be searched.';
