/*
 * Runs the search queries one after another and merges their results into one list of pages
 * without repeats or excluded hosts. A failed query becomes a line in `searchErrors` and the
 * others go on; only a stop by the user ends the whole run.
 */
import { join } from 'node:path';
import { cutText } from '#shared/texts/cut-text.js';
import { isStopped } from '#shared/values/is-stopped.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import type { ResearchAnswer, ResearchCandidate } from '#shared/writing/writing-sources.js';
import { parseUrl } from '../../../security/trusted-url.js';
import type { SearchResult } from '../../../utils/tools/web-search/search-request.js';
import type { WritingFiles } from '../../../utils/writing/pieces/writing-files.js';
import { normalizeLinkHost } from '../checks/link-checks.js';
import type { WritingContext, WritingServices } from '../writing-context.js';

export type FoundPage = Omit<ResearchCandidate, 'rationale'>;

/**
 * `excludedHosts` must hold hosts as `normalizeLinkHost` writes them, since they are compared with
 * hosts in that form.
 */
type Search = { queries: string[]; resultsPerQuery: number; excludedHosts: ReadonlySet<string> };

const MAX_TITLE_LENGTH = 300;
const MAX_SNIPPET_LENGTH = 600;

/** Each page once, in the order in which the searches found them. */
export async function findPages(
  { settingsManager, usageLog }: WritingContext,
  { searchWeb }: WritingServices,
  { baseDir }: WritingFiles,
  { queries, resultsPerQuery, excludedHosts }: Search,
): Promise<Pick<ResearchAnswer, 'provider' | 'searchErrors'> & { pages: FoundPage[] }> {
  const pages = new Map<string, FoundPage>();
  const searchErrors: string[] = [];
  // Stands when no search succeeds; otherwise the last successful search names the provider.
  let provider: ResearchAnswer['provider'] = 'fallback';
  for (const query of queries) {
    const answer = await searchWeb({
      query,
      maxResults: resultsPerQuery,
      freshnessDays: 365,
      settingsManager,
      usageLog,
      feature: 'content-writing-research-tavily',
      // Searches tell what somebody is writing about, so they stay in the profile.
      resolvedPaths: { memoryPath: join(baseDir, 'fact-check-cache') },
    }).catch((error: unknown) => {
      if (isStopped(error)) throw error;
      // What other searches have found is worth having.
      return { error: errorMessage(error) };
    });
    if ('error' in answer) {
      searchErrors.push(`"${query}": ${answer.error}`);
      continue;
    }
    provider = answer.provider;
    for (const result of answer.results) {
      const page = readResult(result, query);
      // Case, query string and fragment do not count, so `/Page?x=1` and `/page#top` are one page.
      // The page found first is kept, with its full address and its query.
      const key = page.url.toLowerCase().replace(/[#?].*/s, '');
      // A result without a readable host could be neither checked against the exclusions nor
      // cited, so it is dropped.
      if (page.host && !excludedHosts.has(page.host) && !pages.has(key)) pages.set(key, page);
    }
  }
  return { pages: [...pages.values()], provider, searchErrors };
}

function readResult({ title, url, snippet }: SearchResult, query: string): FoundPage {
  return {
    title: cutText(title, MAX_TITLE_LENGTH),
    url,
    snippet: cutText(snippet, MAX_SNIPPET_LENGTH),
    query,
    host: normalizeLinkHost(parseUrl(url)?.hostname),
  };
}
