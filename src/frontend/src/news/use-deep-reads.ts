/*
 * Keeps, for one digest, the deep reads fetched in this session and which of them are unfolded,
 * both by the article's address. Reads that came with the digest are not in `find`.
 */
import { useState } from 'react';
import type { NewsDeepRead, NewsDeepReadResult, NewsDigest } from '../../../shared/news.js';
import { sendJson } from '../lib/api.js';
import { useAttempts } from '../lib/use-attempts.js';

export type DeepReads = ReturnType<typeof useDeepReads>;

/** What has been read of whole articles. The server keeps it with the digest, so each is paid for once. */
export function useDeepReads({ date }: Pick<NewsDigest, 'date'>) {
  // Each change makes a new map, since React skips a render when it gets the same object.
  const [fetched, setFetched] = useState<ReadonlyMap<string, NewsDeepRead>>(new Map());
  const [openUrls, setOpenUrls] = useState<readonly string[]>([]);
  const { attempt, isRunning } = useAttempts();

  async function fetchDeepRead(url: string): Promise<void> {
    const result = await sendJson<NewsDeepReadResult>('POST', '/api/news/deep-read', { date, url });
    // A refusal arrives as an ordinary answer. Throwing makes it fail inside `attempt` like a
    // broken request.
    if (!result.success) throw new Error(result.note || 'unknown error');
    setFetched((all) => new Map(all).set(url, result.deepRead));
    setOpenUrls((urls) => [...urls, url]);
  }

  return {
    find: (url: string) => fetched.get(url),
    isOpen: (url: string) => openUrls.includes(url),
    isRunning,
    // Closing filters out every copy of the address, so one that was added twice still closes at
    // once.
    toggle: (url: string) =>
      setOpenUrls((urls) => (urls.includes(url) ? urls.filter((other) => other !== url) : [...urls, url])),
    fetch: (url: string) => attempt('Deep-read failed', () => fetchDeepRead(url), url),
  };
}
