import type { NewsSource, NewsStory } from '#shared/news/news.js';
import { isRecord, listOf } from '#shared/values/unknown-values.js';
import { fieldText, shortenTitle } from '../../../models/model-output/field-text.js';
import { parseModelJson } from '../../../models/model-output/parse-model-json.js';
import { normalizeUrl } from '../digest-store.js';
import type { NewsArticle } from './fetch-articles.js';

const MAX_TITLE_LENGTH = 250;

/** Null when the answer holds no list of stories. `articles` are those that the prompt has numbered. */
export function parseSynthesisResponse(text: string, articles: NewsArticle[]): NewsStory[] | null {
  const entries = findStories(parseModelJson(text));
  if (!entries) return null;
  return entries.flatMap((entry, index) => {
    const title = isRecord(entry) ? shortenTitle(fieldText(entry.title), MAX_TITLE_LENGTH) : '';
    if (!isRecord(entry) || !title) return [];
    return {
      id: `story-${index + 1}`,
      title,
      whyItMatters: fieldText(entry.whyItMatters),
      sources: readSources(entry.sources, articles),
      relatedInterests: listOf(entry.relatedInterests).map(fieldText).filter(Boolean),
    };
  });
}

function findStories(value: unknown): unknown[] | undefined {
  if (Array.isArray(value)) return value;
  if (!isRecord(value)) return undefined;
  if (Array.isArray(value.stories)) return value.stories;
  const lists = Object.values(value).filter(Array.isArray);
  return lists.length === 1 ? lists[0] : undefined;
}

/** Each address once, though the searches for two interests may have found the same article. */
function readSources(cited: unknown, articles: NewsArticle[]): NewsSource[] {
  const sources = new Map<string, NewsSource>();
  for (const entry of listOf(cited)) {
    // Not every model keeps to the numbers.
    const { title, url } = isRecord(entry) ? entry : (articles[Number(entry) - 1] ?? {});
    const source = { title: fieldText(title), url: fieldText(url), publishedAt: '' };
    const key = normalizeUrl(source.url);
    if (key && !sources.has(key)) sources.set(key, source);
  }
  return [...sources.values()];
}
