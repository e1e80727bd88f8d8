import { useState } from 'react';
import type { NewsDeepRead, NewsDeepReadResult, NewsDigest } from '../../../shared/news.js';
import { sendJson } from '../lib/api.js';
import { explainFailure } from '../lib/explain-failure.js';
import { showToast } from '../lib/toast.js';

const FAILURE_SHOWN_MS = 10_000;

export type DeepReads = ReturnType<typeof useDeepReads>;

/** What has been read of whole articles. The server keeps it with the digest, so each is paid for once. */
export function useDeepReads({ date }: Pick<NewsDigest, 'date'>) {
  const [fetched, setFetched] = useState<ReadonlyMap<string, NewsDeepRead>>(new Map());
  const [openUrls, setOpenUrls] = useState<readonly string[]>([]);
  const [runningUrls, setRunningUrls] = useState<readonly string[]>([]);

  async function fetchDeepRead(url: string): Promise<void> {
    setRunningUrls((urls) => [...urls, url]);
    try {
      const result = await sendJson<NewsDeepReadResult>('POST', '/api/news/deep-read', { date, url });
      if (!result.success) throw new Error(result.note || 'unknown error');
      setFetched((all) => new Map(all).set(url, result.deepRead));
      setOpenUrls((urls) => [...urls, url]);
    } catch (error) {
      showToast(`Deep-read failed: ${explainFailure(error, 'unknown error')}`, FAILURE_SHOWN_MS, 'error');
    } finally {
      setRunningUrls((urls) => urls.filter((other) => other !== url));
    }
  }

  return {
    find: (url: string) => fetched.get(url),
    isOpen: (url: string) => openUrls.includes(url),
    isRunning: (url: string) => runningUrls.includes(url),
    toggle: (url: string) =>
      setOpenUrls((urls) => (urls.includes(url) ? urls.filter((other) => other !== url) : [...urls, url])),
    fetch: fetchDeepRead,
  };
}
