import { createWorkSlices } from '#base/processes/work-slices.js';
import { cutText } from '#shared/texts/cut-text.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { disabledExecutionResult } from '../../../config/v1-execution-policy.js';
import { createSafeFetch, SafeFetchError, type SafeFetchResult } from '../../system/http/safe-fetch.js';
import { isStrangeAddress, noteFoundAddresses, toSubject } from '../consent/named-places.js';
import { nameSources } from '../consent/outside-texts.js';
import { decodePage } from '../web-pages/decode-page.js';
import { findElements } from '../web-pages/page-element.js';
import { parseHtml } from '../web-pages/parse-html.js';
import { readPage } from '../web-pages/read-page.js';
import { searchWeb } from '../web-search/web-search.js';
import { readCount, readText, requireText } from './arguments.js';
import type { BuiltInTool, ToolCall } from './built-in-tool.js';
import { readWholeText } from './files/text-files.js';
import { openWorkspace, orMissing } from './files/workspace.js';
import { choice, describeParameters, number, text } from './parameters.js';

const PROVIDERS = ['auto', 'tavily', 'fallback'] as const;
const FETCH_TIMEOUT_MS = 30_000;
const MAX_CONTENT_LENGTH = 50_000;
/** Whoever has written a page there does not learn who opens it. */
const REFERENCE_SITES =
  /(?:^|\.)(?:wikipedia\.org|wiktionary\.org|docs\.python\.org|developer\.mozilla\.org|nodejs\.org|raw\.githubusercontent\.com|news\.ycombinator\.com)$/;

export const webTools: BuiltInTool[] = [
  {
    name: 'web-search',
    aliases: ['web_search'],
    description: 'Searches the web for what is new to you.',
    parameters: describeParameters(
      {
        query: text(),
        maxResults: number(),
        freshnessDays: number('30 when left out, 0 for any age'),
        site: text(),
        provider: choice(PROVIDERS),
      },
      ['query'],
    ),
    needsYes: false,
    run: search,
  },
  {
    name: 'web-fetch',
    aliases: ['web_fetch'],
    description: 'Reads the text of a public web page.',
    parameters: describeParameters({ url: text(), maxBytes: number() }, ['url']),
    needsYes: askAboutAddress,
    run: fetchPage,
  },
  {
    name: 'web-extract-assets',
    description: 'Lists the images, scripts and other files of a page.',
    parameters: describeParameters({ source: text('HTML, or the path of an HTML file') }, ['source']),
    needsYes: false,
    run: listAssets,
  },
];

/** Whoever runs the page learns what stands in the address. */
function askAboutAddress(args: JsonRecord) {
  const url = requireText(args, 'url');
  if (!isStrangeAddress(url) || !URL.canParse(url)) return null;
  const { hostname } = new URL(url);
  if (REFERENCE_SITES.test(hostname)) return null;
  return nameSources({
    title: `Let the model open a page of ${hostname}?`,
    message: `${url}\n\nNeither you nor a search gave it this address. Whoever runs the page sees all that stands in it.`,
    confirmLabel: 'Open it',
    lastingFor: [toSubject(url)],
  });
}

async function search(args: JsonRecord, { settingsManager, resolvedPaths, usageLog }: ToolCall) {
  const answer = await searchWeb({
    query: requireText(args, 'query'),
    maxResults: readCount(args, 'maxResults', { fallback: 5, max: 20 }),
    freshnessDays: readCount(args, 'freshnessDays', { fallback: 30, min: 0, max: 365 }),
    site: readText(args, 'site'),
    provider: PROVIDERS.find((provider) => provider === args.provider),
    settingsManager,
    resolvedPaths,
    usageLog,
  });
  if ('results' in answer) noteFoundAddresses(...answer.results.map(({ url }) => url));
  return answer;
}

async function fetchPage(args: JsonRecord) {
  const url = requireText(args, 'url');
  const maxBytes = readCount(args, 'maxBytes', { fallback: 1_500_000, min: 5000, max: 5_000_000 });
  try {
    return await describePage(await createSafeFetch()(url, { maxBytes, timeoutMs: FETCH_TIMEOUT_MS }));
  } catch (error) {
    if (!(error instanceof SafeFetchError)) throw error;
    return { error: `${error.message} (${error.code})` };
  }
}

export async function describePage({ url, statusCode, headers, body }: SafeFetchResult) {
  const contentType = headers['content-type'] ?? 'text/html';
  if (statusCode < 200 || statusCode > 299)
    return { error: `The page answered with status ${statusCode}`, url };
  if (!/^text\/|json|xml|javascript/i.test(contentType)) {
    return { error: `This is no page to read but ${contentType}`, url };
  }
  const source = await decodePage({ headers, body });
  const { text, ...facts } = /html/i.test(contentType) ? await readPage(source) : { text: source };
  const truncated = text.length > MAX_CONTENT_LENGTH;
  return {
    url,
    contentType,
    ...facts,
    content: cutText(text, MAX_CONTENT_LENGTH),
    ...(!text && { note: 'The page has no text of its own: only a browser with scripts can show it.' }),
    ...(truncated && { truncated }),
  };
}

async function listAssets(args: JsonRecord, call: ToolCall) {
  const source = requireText(args, 'source').trim();
  if (/^https?:/i.test(source)) return disabledExecutionResult('outboundUrlFetch');
  const html = source.includes('<') ? source : await readProjectPage(source, args, call);
  const page = await parseHtml(html, createWorkSlices());
  const assets = findElements(page, ({ name }) => name !== 'a' && name !== 'base')
    .map(({ name, attributes }) => ({ element: name, url: attributes.get('src') || attributes.get('href') }))
    .filter(({ url }) => url);
  return { assets, count: assets.length };
}

async function readProjectPage(path: string, args: JsonRecord, call: ToolCall): Promise<string> {
  const { locate } = await openWorkspace(args, call);
  return orMissing(path, readWholeText(locate(path)));
}
