import type { TweetSourceAnswer } from '#shared/writing/tweet-drafts.js';
import type { SourceItem } from '#shared/writing/writing.js';
import { randomBase36 } from '#shared/writing/writing-piece.js';
import { askWriting } from '../state/writing-requests.js';

export function newSourceId(): string {
  return `src_${Date.now()}_${randomBase36(4)}`;
}

export function createTextSource(label: string, content: string): SourceItem {
  return { id: newSourceId(), type: 'text', label, content };
}

/** What stands in for all that the server cannot tell of the page. */
type PageFallback = { label: string; content?: string; sourceUrl?: string };

/**
 * Reads a web page. `label` is the user's own name for it, which may be empty.
 */
export async function readPageSource(
  url: string,
  label: string,
  fallback: PageFallback,
): Promise<SourceItem> {
  const { source: page } = await askWriting<TweetSourceAnswer>('/api/tweet-drafts/sources/from-url', {
    failure: 'Fetch failed',
    body: { url, label, isForPiece: true },
  });
  return {
    id: newSourceId(),
    type: page.type === 'tweet_url' ? 'tweet_url' : 'url',
    label: page.label || fallback.label,
    content: page.content || fallback.content || '',
    sourceUrl: page.sourceUrl || fallback.sourceUrl || null,
    tweetMeta: page.tweetMeta ?? null,
  };
}
