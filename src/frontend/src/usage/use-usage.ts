import { useState } from 'react';
import type {
  UsageFilesAnswer,
  UsageListAnswer,
  UsagePeriod,
  UsageSummaryAnswer,
} from '../../../shared/models/usage.js';
import { errorMessage } from '../../../shared/unknown-values.js';
import { sendJson } from '../lib/api.js';
import { reloadAnswers, useAnswer } from '../lib/use-answer.js';

/** The ledger of one time window. */
export function useUsage(period: UsagePeriod) {
  const summary = useAnswer<UsageSummaryAnswer>(`/api/usage/summary?period=${period}`);
  const list = useAnswer<UsageListAnswer>('/api/usage/list?limit=50');
  const logs = useAnswer<UsageFilesAnswer>('/api/usage/files');
  // The page keeps its height while the figures of another window are on their way.
  const [latest, setLatest] = useState<UsageSummaryAnswer | null>(null);
  if (summary.data && summary.data !== latest) setLatest(summary.data);
  const [isReloading, setIsReloading] = useState(false);
  const [clearError, setClearError] = useState<string | null>(null);

  async function reload(): Promise<void> {
    setIsReloading(true);
    await reloadAnswers('/api/usage/');
    setIsReloading(false);
  }

  /** Tells whether the logs are gone. */
  async function clear(): Promise<boolean> {
    try {
      await sendJson('POST', '/api/usage/clear');
    } catch (error) {
      setClearError(errorMessage(error));
      return false;
    }
    setClearError(null);
    void reload();
    return true;
  }

  return {
    summary: summary.isLoading ? latest : summary.data,
    entries: list.data?.entries,
    logs: logs.data,
    error: clearError ?? summary.error ?? list.error ?? logs.error,
    isLoading: isReloading || summary.isLoading,
    reload,
    clear,
  };
}
