/*
 * Searches the web through public services that need no key. Each source knows how to put a
 * request into an address and how to read the answer, be it a results page, JSON or a feed.
 * searchWithoutKey asks them one after another, merges their results by address and stops once it
 * has enough. A source that fails is passed over as long as another one answers.
 */
import { decodeXML } from 'entities';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { SafeFetch } from '../../system/http/safe-fetch.js';
import { findElements, type PageElement, textOfElement } from '../web-pages/page-element.js';
import { parseHtml } from '../web-pages/parse-html.js';
import type { SearchRequest, SearchResult } from './search-request.js';

type Source = {
  /** Has no news, and no pages but its own. */
  isEncyclopedia?: boolean;
  buildUrl(request: SearchRequest): string;
  /**
   * May throw or reject on an answer it cannot read; that counts as a failure of this source
   * alone.
   */
  readResults(answer: string): SearchResult[] | Promise<SearchResult[]>;
};

const HEADERS = { 'user-agent': 'Mozilla/5.0 (compatible; Kestrelbay)', 'accept-language': 'en' };

/** Asked in this order, until there are enough results. */
const SOURCES: Source[] = [
  {
    buildUrl({ query, freshnessDays, site }) {
      // Rounds up to the next period that the service knows: 3 days become "w", 30 become "m".
      // Above 365 nothing is found, the index is -1, and "y" is used.
      const age = [1, 7, 31, 365].findIndex((days) => freshnessDays <= days);
      const parameters = new URLSearchParams({ q: site ? `${query} site:${site}` : query });
      if (freshnessDays > 0) parameters.set('df', ['d', 'w', 'm', 'y'][age] ?? 'y');
      return `https://html.duckduckgo.com/html/?${parameters}`;
    },
    readResults: readResultsPage,
  },
  {
    isEncyclopedia: true,
    buildUrl: ({ query, maxResults }) =>
      `https://en.wikipedia.org/w/api.php?${new URLSearchParams({
        action: 'opensearch',
        format: 'json',
        limit: String(maxResults),
        search: query,
      })}`,
    readResults: readOpenSearch,
  },
  {
    buildUrl({ query, freshnessDays, site }) {
      // Terms that do not apply are undefined, empty or false and are filtered out: "tides" within
      // 3 days becomes "tides when:3d".
      const terms = [query, site && `site:${site}`, freshnessDays > 0 && `when:${freshnessDays}d`];
      const parameters = new URLSearchParams({ q: terms.filter(Boolean).join(' '), hl: 'en-US', gl: 'US' });
      return `https://news.google.com/rss/search?${parameters}`;
    },
    readResults: readFeed,
  },
];

/** Searches without any key. Rejects only when no source could be reached. */
export function createKeylessSearch(safeFetch: SafeFetch) {
  return async function searchWithoutKey(request: SearchRequest): Promise<SearchResult[]> {
    // Keyed by address and kept in order of arrival, so results of earlier sources come first.
    const found = new Map<string, SearchResult>();
    let lastFailure: unknown;
    let hasAnswer = false;
    for (const source of SOURCES) {
      if (found.size >= request.maxResults) break;
      if (source.isEncyclopedia && (request.site || request.topic === 'news')) continue;
      try {
        for (const result of await askSource(source, request)) {
          // The first source to name an address also provides its title and snippet.
          if (!found.has(result.url)) found.set(result.url, result);
        }
        // Set even when the list is empty: finding nothing is an answer, and the search then
        // returns an empty list instead of throwing.
        hasAnswer = true;
      } catch (error) {
        lastFailure = error;
      }
    }
    if (!hasAnswer) throw lastFailure;
    // The last source asked may bring more than was needed: with 8 of 10 found, 5 new ones make
    // 13, of which 3 are cut.
    return [...found.values()].slice(0, request.maxResults);
  };

  async function askSource(source: Source, request: SearchRequest): Promise<SearchResult[]> {
    const { statusCode, body } = await safeFetch(source.buildUrl(request), { headers: HEADERS });
    if (statusCode !== 200) throw new Error(`A search service answered ${statusCode}`);
    const results = await source.readResults(body.toString('utf8'));
    // Also drops results whose address is empty, which is what readOpenSearch and readFeed put in
    // when they find none.
    return results.filter(({ url }) => /^https?:/.test(url));
  }
}

/** A page of links to the search service, which carry the real address along. */
async function readResultsPage(html: string): Promise<SearchResult[]> {
  const page = await parseHtml(html, createWorkSlices());
  const hasClass = ({ attributes }: PageElement, name: string) =>
    attributes.get('class')?.split(/\s+/).includes(name) === true;
  const isTitle = (element: PageElement) => hasClass(element, 'result__a');
  const parts = findElements(page, (element) => isTitle(element) || hasClass(element, 'result__snippet'));
  // Pairs each title with the part right after it, if that is a snippet. Title, snippet, title
  // gives two results, the second with an empty snippet. Snippets yield nothing on their own turn,
  // and neither do titles without a target.
  return parts.flatMap((part, place) => {
    const url = isTitle(part) && readTarget(part.attributes.get('href') ?? '');
    const next = parts[place + 1];
    const snippet = next && !isTitle(next) ? textOfElement(next) : '';
    return url ? [{ title: textOfElement(part), url, snippet }] : [];
  });
}

/** Advertisements have no other address than the service's own. */
function readTarget(link: string): string | undefined {
  const { hostname, searchParams, href } = new URL(link, 'https://duckduckgo.com');
  // The parameter comes out already decoded. Without it, a link that leads elsewhere is taken as
  // it is, while one to the service or its subdomains gives undefined, and its title is left out.
  return searchParams.get('uddg') ?? (hostname.endsWith('duckduckgo.com') ? undefined : href);
}

/** Lists of equal length: titles, descriptions and addresses. */
function readOpenSearch(answer: string): SearchResult[] {
  const [, titles, descriptions, urls]: [string, string[], string[], string[]] = JSON.parse(answer);
  return titles.map((title, index) => ({
    title,
    url: urls[index] ?? '',
    snippet: descriptions[index] ?? '',
  }));
}

function readFeed(xml: string): Promise<SearchResult[]> {
  const slices = createWorkSlices();
  // What stands before the first item is dropped, as the feed has a title and a link of its own
  // there.
  const items = xml.split('<item>').slice(1);
  return Promise.all(
    items.map(async (item) => {
      // Takes only plain text up to the next "<". An element that is missing, has attributes or
      // holds raw markup gives an empty string.
      const [title, link, description] = ['title', 'link', 'description'].map((name) =>
        decodeXML(new RegExp(`<${name}>([^<]*)</${name}>`).exec(item)?.[1] ?? ''),
      );
      // The description is HTML escaped within XML, so it is decoded twice: "&lt;b&gt;" has become
      // "<b>" above, and parseHtml now reads that as a tag.
      return { title: title!, url: link!, snippet: textOfElement(await parseHtml(description!, slices)) };
    }),
  );
}
