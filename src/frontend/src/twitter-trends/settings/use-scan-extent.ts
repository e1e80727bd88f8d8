import { useState } from 'react';
import type { ScanExtent, TwitterTrendsStatus } from '../../../../shared/twitter-trends.js';
import { sendJson } from '../../lib/api.js';
import { explainFailure } from '../../lib/explain-failure.js';
import { setAnswer } from '../../lib/use-answer.js';

export const STATUS_PATH = '/api/twitter-trends/status';

/** Changes what a scan reads. Each answer holds the new counts, so that the estimates follow at once. */
export function useScanExtent() {
  const [isSaving, setIsSaving] = useState(false);
  const [error, setError] = useState<string | null>(null);

  async function save(part: 'scan-interests' | 'scan-sources', change: Partial<ScanExtent>): Promise<void> {
    setIsSaving(true);
    setError(null);
    try {
      const extent = await sendJson<Partial<ScanExtent>>('PUT', `/api/twitter-trends/${part}`, change);
      setAnswer<TwitterTrendsStatus>(STATUS_PATH, (status) => status && { ...status, ...extent });
    } catch (error) {
      setError(explainFailure(error, 'Save failed ({status})'));
    } finally {
      setIsSaving(false);
    }
  }

  return { isSaving, error, save };
}
