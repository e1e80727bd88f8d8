import type { TweetSourceAnswer } from '#shared/writing/tweet-drafts.js';
import type { SourceItem } from '#shared/writing/writing.js';
import { randomBase36 } from '#shared/writing/writing-piece.js';
import { askWriting } from '../state/writing-requests.js';
import { tellCut } from './tell-cut.js';

const CUT_MARK = ' (truncated)';

export function newSourceId(): string {
  return `src_${Date.now()}_${randomBase36(4)}`;
}

export function createTextSource(label: string, content: string): SourceItem {
  return { id: newSourceId(), type: 'text', label, content };
}

/**
 * What the server has read of a document. Of a long one only the beginning fits into a piece: its name says so wherever it
 * stands, also to models.
 */
type ReadText = { label: string; content: string; truncated?: boolean; originalLength?: number };

export function createReadSource({ label, content, truncated, originalLength }: ReadText): SourceItem {
  if (!truncated) return createTextSource(label, content);
  tellCut(label, content, originalLength);
  return createTextSource(label + CUT_MARK, content);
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
  const name = page.label || fallback.label;
  if (truncated) tellCut(name, page.content);
  return {
    id: newSourceId(),
    type: page.type === 'tweet_url' ? 'tweet_url' : 'url',
    label: truncated ? name + CUT_MARK : name,
    content: page.content || fallback.content || '',
    sourceUrl: page.sourceUrl || fallback.sourceUrl || null,
    tweetMeta: page.tweetMeta ?? null,
  };
}
