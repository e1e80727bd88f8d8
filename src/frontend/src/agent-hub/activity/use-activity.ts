import { useState } from 'react';
import { useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import type { ActivityReport } from '#shared/agents/agent-activity.js';
import { HOUR_MS } from '#shared/values/durations.js';

const ASKED_AT_ONCE = 500;

/** How far back each choice looks; `all` knows no limit. */
const WINDOWS_MS = { '24h': 24 * HOUR_MS, '7d': 7 * 24 * HOUR_MS, '30d': 30 * 24 * HOUR_MS, all: null };

export type ActivityWindow = keyof typeof WINDOWS_MS;

export type ActivityFilter = {
  /** Whose requests are shown; empty for those of all. */
  actor: string;
  window: ActivityWindow;
};

export function useActivity() {
  const [filter, setFilter] = useState<ActivityFilter>({ actor: '', window: '7d' });
  // Reckoned once for each request, or each drawing of the screen would ask for another moment.
  const [sinceMs, setSinceMs] = useState(() => reckonSince('7d'));
  const [limit, setLimit] = useState(ASKED_AT_ONCE);
  const { data, error, isLoading, reload } = useAnswer<ActivityReport>(
    pathOf({ actor: filter.actor, sinceMs, limit }),
    { failure: 'Load failed ({status})' },
  );
  const last = useLastAnswer(data);
  // While more of the same is on its way, what is there stays.
  const shown = data ?? (limit > ASKED_AT_ONCE ? last : null);

  return {
    entries: shown?.entries ?? [],
    count: shown?.count ?? 0,
    summary: last?.summary ?? null,
    error,
    isLoading,
    filter,
    changeFilter: (next: ActivityFilter) => {
      setFilter(next);
      setSinceMs(reckonSince(next.window));
      setLimit(ASKED_AT_ONCE);
    },
    loadMore: () => setLimit(4 * limit),
    reload,
  };
}

function reckonSince(window: ActivityWindow): number | null {
  const lengthMs = WINDOWS_MS[window];
  return lengthMs && Date.now() - lengthMs;
}

function pathOf({ actor, sinceMs, limit }: { actor: string; sinceMs: number | null; limit: number }): string {
  const query = new URLSearchParams({
    ...(actor && { actor }),
    ...(sinceMs !== null && { since: new Date(sinceMs).toISOString() }),
    limit: String(limit),
  });
  return `/api/agent-activity/list?${query}`;
}
