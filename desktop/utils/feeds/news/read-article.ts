/*
 * Gets the text of one article by two routes, the extraction service first and the article's own
 * page second. The page is fetched only when the service gives no text, and a caller gets either
 * text or an error to show, not an exception from the page fetch.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { SafeFetch } from '../../system/http/safe-fetch.js';
import { describePage } from '../../tools/catalogue/web-tools.js';
import type { NewsServices } from './news-services.js';

/**
 * Limits only what is read from the page itself; text from the service is passed on at its full
 * length.
 */
const MAX_ARTICLE_LENGTH = 30_000;
const MAX_PAGE_BYTES = 5 * 1024 * 1024;
const FETCH_TIMEOUT_MS = 30_000;
/** What is shorter is a notice about cookies or a subscription. */
const SHORTEST_ARTICLE = 500;

const NO_CONTENT = 'No content returned. The article may be paywalled, blocked, or unavailable.';

/** The article's text from the extraction service, or from its own page for users without a key. */
export async function readArticle(
  url: string,
  { settingsManager, usageLog, webSearch, safeFetch }: NewsServices & { safeFetch: SafeFetch },
): Promise<{ text: string } | { error: string }> {
  const extracted = await webSearch.extractArticle({
    url,
    settingsManager,
    usageLog,
    feature: 'news-deep-read-tavily',
  });
  if ('content' in extracted && extracted.content.trim()) return { text: extracted.content };
  const text = await readOwnPage(url, safeFetch);
  if (text) return { text };
  // The service's own error says more than the general note, which is left for an answer that came
  // back blank.
  return { error: 'error' in extracted ? extracted.error : NO_CONTENT };
}

async function readOwnPage(url: string, safeFetch: SafeFetch): Promise<string> {
  try {
    const response = await safeFetch(url, { maxBytes: MAX_PAGE_BYTES, timeoutMs: FETCH_TIMEOUT_MS });
    const text = textOf(recordOf(await describePage(response)).content);
    // The length is checked before the cut: 499 characters count as no article, 500 pass, and
    // 40,000 are cut to the limit.
    return text.length < SHORTEST_ARTICLE ? '' : cutText(text, MAX_ARTICLE_LENGTH);
  } catch {
    return '';
  }
}
