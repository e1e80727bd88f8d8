import { useState } from 'react';
import { useErrand } from '#lib/work/use-errand.js';
import {
  ARTICLE_KEY_MISSING,
  type NewsDeepRead,
  type NewsDeepReadResult,
  type NewsSource,
} from '#shared/news/news.js';

/** What has been read of a whole article. The server keeps it with the digest, so each is paid for once. */
export function useDeepRead(date: string, { url, deepRead: stored }: NewsSource) {
  const [fetched, setFetched] = useState<NewsDeepRead | null>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  const [needsKey, setNeedsKey] = useState(false);
  const failure = 'Deep-read failed';
  const reading = useErrand<NewsDeepReadResult>(`deep-read/${url}`, {
    path: '/api/news/deep-read',
    failure,
    tell: setProblem,
    onDone(result) {
      if (!result.success) {
        setNeedsKey(result.note === ARTICLE_KEY_MISSING);
        return setProblem(`${failure}: ${result.note || 'unknown error'}`);
      }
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
    /** Why it could not be read. */
    problem,
    /** The page lets no program read it, but a search service could. */
    needsKey,
    /** Has it read where it is not yet. */
    toggle: () => (isRead ? setIsOpen(!isOpen) : void reading.start({ date, url })),
  };
}
