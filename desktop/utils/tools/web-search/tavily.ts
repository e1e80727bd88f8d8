/*
 * Sends searches and article reads to Tavily over HTTP and reshapes the answers for the rest of
 * the program. Both operations share one request function, which adds the key and the time limit.
 * A status outside 200 to 299 comes back as a value with `error`, whereas a lost connection, a
 * timeout or a body that is not JSON rejects, so callers have to handle both.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import { scrubSecrets } from '../../models/providers/scrub-secrets.js';
import type { SearchRequest, SearchResult } from './search-request.js';

type Failure = { error: string; details: string };

const TIMEOUT_MS = 30_000;
const MAX_ARTICLE_LENGTH = 30_000;

export type Tavily = ReturnType<typeof createTavily>;

/** The search service that the user may have a key for. Without a connection its calls reject. */
export function createTavily({ url = 'https://api.tavily.com' }: { url?: string } = {}) {
  async function search(
    apiKey: string,
    { query, maxResults, freshnessDays, site, topic }: SearchRequest,
  ): Promise<{ results: SearchResult[] } | Failure> {
    // Spreading `false` or undefined adds nothing, so `days` is left out for 0 and
    // `include_domains` without a site.
    const answer = await ask('search', apiKey, 'Tavily error', {
      query,
      topic,
      search_depth: 'advanced',
      include_answer: false,
      max_results: maxResults,
      ...(freshnessDays > 0 && { days: freshnessDays }),
      ...(site && { include_domains: [site] }),
    });
    if ('error' in answer) return answer;
    return { results: answer.results.map(toResult) };
  }

  /** Undefined when the service found no article at the address. */
  async function extract(
    apiKey: string,
    { address, depth }: { address: string; depth: 'basic' | 'advanced' },
  ): Promise<{ content: string | undefined } | Failure> {
    const answer = await ask('extract', apiKey, 'Tavily extract error', {
      urls: [address],
      extract_depth: depth,
    });
    if ('error' in answer) return answer;
    // An empty list leaves `article` undefined, and with it `content`.
    const [article] = answer.results;
    return { content: article && cutText(textOf(article.raw_content), MAX_ARTICLE_LENGTH) };
  }

  async function ask(
    operation: string,
    apiKey: string,
    error: string,
    body: object,
  ): Promise<{ results: JsonRecord[] } | Failure> {
    const response = await fetch(`${url}/${operation}`, {
      method: 'POST',
      headers: { authorization: `Bearer ${apiKey}`, 'content-type': 'application/json' },
      body: JSON.stringify(body),
      signal: AbortSignal.timeout(TIMEOUT_MS),
    });
    if (!response.ok) {
      // The key is replaced before the cut: a key split at character 500 would no longer match as
      // a whole.
      const details = cutText(scrubSecrets(await response.text(), [apiKey]), 500);
      return { error: `${error} ${response.status}`, details };
    }
    const answer: unknown = await response.json();
    // A body of another shape counts as no results, and entries that are not objects are dropped.
    const results = isRecord(answer) && Array.isArray(answer.results) ? answer.results : [];
    return { results: results.filter(isRecord) };
  }

  return { search, extract };
}

function toResult({ title, url, content, published_date: publishedAt }: JsonRecord): SearchResult {
  return {
    title: textOf(title),
    url: textOf(url),
    snippet: textOf(content),
    ...(typeof publishedAt === 'string' && { publishedAt }),
  };
}
