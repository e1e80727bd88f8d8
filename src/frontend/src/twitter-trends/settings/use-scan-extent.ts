/*
 * Sends a change of the scan's extent to the server and merges the answer into the stored status,
 * which other components read under the same path.
 */
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { setAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import type { ScanExtent, TwitterTrendsStatus } from '#shared/news/twitter-trends.js';

/**
 * Reader and writer must use this same path, since a saved extent reaches the screen only through
 * the answer stored under it.
 */
export const STATUS_PATH = '/api/twitter-trends/status';

/** Changes what a scan reads. Each answer holds the new counts, so that the estimates follow at once. */
export function useScanExtent() {
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);

  const save = (part: 'scan-interests' | 'scan-sources', change: Partial<ScanExtent>) =>
    attempt({ otherwise: 'Save failed ({status})' }, async () => {
      const extent = await sendJson<Partial<ScanExtent>>('PUT', `/api/twitter-trends/${part}`, change);
      // Fields that the answer lacks keep their old value. A status that has not been loaded stays
      // as it is, as a partial extent alone would not make a whole one.
      setAnswer<TwitterTrendsStatus>(STATUS_PATH, (status) => status && { ...status, ...extent });
    });

  return { isSaving: isRunning(), error, save };
}
