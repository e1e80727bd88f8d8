import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import type {
  UsageFilesAnswer,
  UsageListAnswer,
  UsagePeriod,
  UsageSummaryAnswer,
} from '#shared/models/usage.js';

/** The ledger of one time window. */
export function useUsage(period: UsagePeriod) {
  const summary = useAnswer<UsageSummaryAnswer>(`/api/usage/summary?period=${period}`);
  const list = useAnswer<UsageListAnswer>('/api/usage/list?limit=50');
  const logs = useAnswer<UsageFilesAnswer>('/api/usage/files');
  // The page keeps its height while the figures of another window are on their way.
  const [latest, setLatest] = useState<UsageSummaryAnswer | null>(null);
  if (summary.data && summary.data !== latest) setLatest(summary.data);
  const [clearError, setClearError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts<'reload' | 'clear'>(setClearError);

  const reload = () => attempt('Refresh failed', () => reloadAnswers('/api/usage/'), 'reload');

  /** Tells whether the logs are gone. */
  async function clear(): Promise<boolean> {
    const isGone = await attempt(
      'The logs were not cleared',
      () => sendJson('POST', '/api/usage/clear'),
      'clear',
    );
    if (isGone) void reload();
    return isGone;
  }

  const reason = summary.error ?? list.error ?? logs.error;
  return {
    summary: summary.isLoading ? latest : summary.data,
    entries: list.data?.entries,
    logs: logs.data,
    error: clearError ?? (reason && `Your usage could not be read. ${reason}`),
    isLoading: isRunning('reload') || summary.isLoading || list.isLoading || logs.isLoading,
    reload,
    clear,
  };
}
