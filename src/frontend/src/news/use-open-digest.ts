import { useRef, useState } from 'react';
import type { NewsDigest, NewsDigestAnswer } from '../../../shared/news.js';
import { loadAnswer, useAnswer } from '../lib/use-answer.js';

/** The digest that is read now. A list stays in sight until it has come. */
export function useOpenDigest() {
  const [digest, setDigest] = useState<NewsDigest | null>(null);
  /** Of the digest that is to take the place of the one that is open. */
  const [nextDate, setNextDate] = useState<string | null>(null);
  const latest = useRef(0);
  // Another scan of the same day adds to it.
  const newest = useAnswer<NewsDigestAnswer>(digest && pathOf(digest.date)).data?.digest;

  /** Rejects when it cannot be read; then none is open. */
  async function open(date: string): Promise<void> {
    const request = ++latest.current;
    setNextDate(date);
    try {
      const answer = await loadAnswer<NewsDigestAnswer>(pathOf(date));
      if (request === latest.current) setDigest(answer.digest);
    } catch (error) {
      if (request !== latest.current) return;
      setDigest(null);
      throw error;
    } finally {
      if (request === latest.current) setNextDate(null);
    }
  }

  function close(): void {
    latest.current++;
    setDigest(null);
    setNextDate(null);
  }

  return { digest: digest && (newest ?? digest), nextDate, open, close };
}

function pathOf(date: string): string {
  return `/api/news/digests/${encodeURIComponent(date)}`;
}
