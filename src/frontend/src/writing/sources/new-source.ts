import { randomLetters } from '#shared/values/random-id.js';
import type { TweetSourceAnswer } from '#shared/writing/tweet-drafts.js';
import type { SourceItem } from '#shared/writing/writing.js';
import { askWriting } from '../state/writing-requests.js';
import { tellCut } from './tell-cut.js';

export function createTextSource(label: string, content: string): SourceItem {
  return { id: `src_${Date.now()}_${randomLetters(4)}`, type: 'text', label, content };
}

/**
 * What the server has read of a document. Of a long one only the beginning fits into a piece: its name says so wherever it
 * stands, also to models.
 */
type ReadText = { label: string; content: string; truncated?: boolean; originalLength?: number };

export function createReadSource({ label, content, truncated, originalLength }: ReadText): SourceItem {
  if (!truncated) return createTextSource(label, content);
  tellCut(label, content, originalLength);
  return createTextSource(`${label} (truncated)`, content);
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
  const { source: page, truncated } = await askWriting<TweetSourceAnswer>(
    '/api/tweet-drafts/sources/from-url',
    {
      failure: 'Fetch failed',
      body: { url, label, isForPiece: true },
    },
  );
  const content = page.content || fallback.content || '';
  return {
    ...createReadSource({ label: page.label || fallback.label, content, truncated }),
    type: page.type === 'tweet_url' ? 'tweet_url' : 'url',
    sourceUrl: page.sourceUrl || fallback.sourceUrl || null,
    tweetMeta: page.tweetMeta ?? null,
  };
}
