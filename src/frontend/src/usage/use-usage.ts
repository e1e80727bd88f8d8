import { useCallback, useEffect, useRef, useState } from 'react';
import type { UsageEntry, UsageLogFile, UsageSummary } from '../../../shared/models/usage.js';
import { errorMessage } from '../../../shared/records.js';
import { getJson, sendJson } from '../lib/api.js';

export type UsagePeriod = 'today' | '7d' | '30d' | 'all';

type Usage = {
  summary?: UsageSummary;
  entries?: UsageEntry[];
  files?: UsageLogFile[];
  logsDir?: string | null;
};

/** The ledger of one time window. What cannot be read stays as it was, and the reason is told. */
export function useUsage(period: UsagePeriod) {
  const [usage, setUsage] = useState<Usage>({});
  const [error, setError] = useState<string | null>(null);
  const [isLoading, setIsLoading] = useState(true);
  const lastLoad = useRef(0);

  const load = useCallback(async () => {
    const thisLoad = ++lastLoad.current;
    setIsLoading(true);
    setError(null);
    const answers = await Promise.allSettled([
      getJson<UsageSummary>(`/api/usage/summary?period=${period}`).then((summary) => ({ summary })),
      getJson<Pick<Usage, 'entries'>>('/api/usage/list?limit=50'),
      getJson<Pick<Usage, 'files' | 'logsDir'>>('/api/usage/files'),
    ]);
    // The user has chosen another window meanwhile.
    if (thisLoad !== lastLoad.current) return;
    for (const answer of answers) {
      if (answer.status === 'fulfilled') setUsage((usage) => ({ ...usage, ...answer.value }));
      else setError(errorMessage(answer.reason));
    }
    setIsLoading(false);
  }, [period]);

  useEffect(() => {
    void load();
    return () => {
      lastLoad.current++;
    };
  }, [load]);

  /** Tells whether the logs are gone. */
  async function clear(): Promise<boolean> {
    try {
      await sendJson('POST', '/api/usage/clear');
    } catch (error) {
      setError(errorMessage(error));
      return false;
    }
    void load();
    return true;
  }

  return { ...usage, error, isLoading, load, clear };
}
