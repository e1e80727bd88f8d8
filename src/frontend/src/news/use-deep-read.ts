import { useState } from 'react';
import type { NewsDeepRead, NewsDeepReadResult, NewsSource } from '../../../shared/news.js';
import { toastFailure } from '../lib/use-attempts.js';
import { useErrand } from '../lib/use-errand.js';

/** What has been read of a whole article. The server keeps it with the digest, so each is paid for once. */
export function useDeepRead(date: string, { url, deepRead: stored }: NewsSource) {
  const [fetched, setFetched] = useState<NewsDeepRead | null>(null);
  const [isOpen, setIsOpen] = useState(false);
  const failure = 'Deep-read failed';
  const reading = useErrand<NewsDeepReadResult>(`deep-read/${url}`, {
    path: '/api/news/deep-read',
    failure,
    onDone(result) {
      if (!result.success) return toastFailure(new Error(result.note || 'unknown error'), failure);
      setFetched(result.deepRead);
      setIsOpen(true);
    },
  });
  const deepRead = fetched ?? stored;
  const isRead = Boolean(deepRead?.summary);

  return {
    deepRead,
    isRead,
    isOpen: isRead && isOpen,
    reading,
    /** Has it read where it is not yet. */
    toggle: () => (isRead ? setIsOpen(!isOpen) : void reading.start({ date, url })),
  };
}
