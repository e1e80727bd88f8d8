/*
 * Builds the source items that a piece can draw on, from pasted text or from a web page. A page is
 * fetched through one of two endpoints, depending on which features are built, and both answers
 * are brought into one shape before the caller's fallbacks fill the gaps.
 */
import type { SourceItem } from '../../../../shared/writing.js';
import { randomBase36 } from '../../../../shared/writing-piece.js';
import type { PageSample } from '../../../../shared/writing-sources.js';
import { isBuilt } from '../../lib/features.js';
import { askStudio } from '../state/studio-requests.js';

export function newSourceId(): string {
  return `src_${Date.now()}_${randomBase36(4)}`;
}

export function createTextSource(label: string, content: string): SourceItem {
  return { id: newSourceId(), type: 'text', label, content };
}

/** What stands in for all that the server cannot tell of the page. */
type PageFallback = { label: string; content?: string; sourceUrl?: string };

/** Reads a web page. `label` is the user's own name for it, which may be empty. */
export async function readPageSource(
  url: string,
  label: string,
  fallback: PageFallback,
): Promise<SourceItem> {
  // The gaps are filled with `||`, so an empty label or content counts as missing too, not just an
  // absent one.
  const page = await fetchPage(url, label);
  return {
    id: newSourceId(),
    type: page.type === 'tweet_url' ? 'tweet_url' : 'url',
    label: page.label || fallback.label,
    content: page.content || fallback.content || '',
    sourceUrl: page.sourceUrl || fallback.sourceUrl || null,
    tweetMeta: page.tweetMeta ?? null,
  };
}

/**
 * Partial, because the second endpoint gives no `type` or `tweetMeta`; the caller then stores
 * 'url' and null.
 */
async function fetchPage(url: string, label: string): Promise<Partial<SourceItem>> {
  const body = { url, label };
  if (isBuilt('socialDrafts')) {
    const answer = await askStudio<{ source: SourceItem }>('/api/tweet-drafts/sources/from-url', {
      failure: 'Fetch failed',
      body,
    });
    return answer.source;
  }
  const page = await askStudio<PageSample>('/api/content/tone-profiles/parse-url', {
    failure: 'Fetch failed',
    body,
  });
  // The user's own label wins over the page's title. If both are empty, the caller's fallback
  // label is used.
  return { label: label || page.title, content: page.content, sourceUrl: page.sourceUrl };
}
