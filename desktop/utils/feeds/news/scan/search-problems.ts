import type { SearchProblem } from '#shared/news/news.js';

/** From an error such as "Tavily error 401". */
export function nameSearchProblem(error: string): SearchProblem {
  const status = Number(/ (\d{3})$/.exec(error)?.[1]);
  if (status === 401 || status === 403) return 'refused-key';
  // The service has codes of its own for a plan that is spent.
  if ([402, 429, 432, 433].includes(status)) return 'used-up-key';
  return 'unreachable';
}
