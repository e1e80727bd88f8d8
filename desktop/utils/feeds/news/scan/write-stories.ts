/*
 * Has a chat model turn the fresh articles into digest stories. The prompt is built from those
 * articles and the reply is parsed against them; then the dates of the sources are replaced by
 * those of the search. An errored call, an unreadable reply and an empty list each end in a
 * failure code of their own, so the caller can tell them apart.
 */
import type { NewsInterest, NewsStory } from '#shared/news/news.js';
import { askForJson } from '../../../models/chat/ask-for-json.js';
import type { ChatModelServices } from '../../../models/chat/write-with-chat-model.js';
import { normalizeUrl } from '../digest-store.js';
import type { NewsArticle } from './fetch-articles.js';
import type { FoundArticles } from './find-articles.js';
import { parseSynthesisResponse } from './parse-stories.js';
import { failScan, type ScanFailure } from './scan-failure.js';
import { buildSynthesisPrompts, DIGEST_RESPONSE_SCHEMA } from './story-prompt.js';

type StoryRequest = FoundArticles & { interests: NewsInterest[]; directive: string; model: string };

/** Has the curator make stories of what is fresh. At least one, or it is a failure. */
export async function writeStories(
  services: ChatModelServices,
  { interests, directive, articles, fresh, model }: StoryRequest,
): Promise<{ stories: NewsStory[]; model: string | null } | ScanFailure> {
  const reply = await askForJson(services, {
    ...buildSynthesisPrompts(interests, directive, fresh),
    schema: DIGEST_RESPONSE_SCHEMA,
    feature: 'news-scan',
    model,
  });
  if ('error' in reply) return failScan('synthesis-error', `Synthesis call errored: ${reply.error}.`);

  const stories = parseSynthesisResponse(reply.text, fresh);
  // Only a reply that could not be read is falsy here. An empty list passes, and becomes
  // `empty-synthesis` below.
  if (!stories) {
    return failScan(
      'parse-error',
      "Synthesis call returned a response we couldn't parse. Try again or switch models.",
    );
  }
  if (stories.length > 0) return { stories: withKnownDates(stories, articles), model: reply.model };
  // With 12 articles found and 5 of them fresh, 7 count as skipped duplicates.
  return failScan(
    'empty-synthesis',
    `The curator returned zero stories from ${fresh.length} fresh articles. The model may have decided nothing was relevant enough to surface, or the directive filtered everything out.`,
    {
      rawArticles: articles.length,
      freshArticles: fresh.length,
      skippedDuplicates: articles.length - fresh.length,
    },
  );
}

/** Models make dates up: only those that the search has reported count. */
function withKnownDates(stories: NewsStory[], articles: NewsArticle[]): NewsStory[] {
  const dates = new Map<string, string>();
  // Articles without a date are left out. Where two share a normalized address, the later one in
  // the list wins.
  for (const { url, publishedAt } of articles) if (publishedAt) dates.set(normalizeUrl(url), publishedAt);
  // Looks up by the same normalized form as the keys. A source that the search gave no date for
  // gets an empty string, whatever the model wrote.
  return stories.map((story) => ({
    ...story,
    sources: story.sources.map((source) => ({
      ...source,
      publishedAt: dates.get(normalizeUrl(source.url)) ?? '',
    })),
  }));
}
