import { useState } from 'react';
import { useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import type { ActivityReport } from '#shared/agents/agent-activity.js';

const HOUR_MS = 60 * 60_000;

/** How far back each choice looks; `all` knows no limit. */
const WINDOWS_MS = { '24h': 24 * HOUR_MS, '7d': 7 * 24 * HOUR_MS, '30d': 30 * 24 * HOUR_MS, all: null };

export type ActivityWindow = keyof typeof WINDOWS_MS;

export type ActivityFilter = {
  /** Empty for all. */
  actor: string;
  window: ActivityWindow;
};

export function useActivity() {
  const [filter, setFilter] = useState<ActivityFilter>({ actor: '', window: '7d' });
  // Reckoned once for each request, or each drawing of the screen would ask for another moment.
  const [sinceMs, setSinceMs] = useState(() => reckonSince('7d'));
  const { data, error, isLoading, reload } = useAnswer<ActivityReport>(pathOf(filter.actor, sinceMs), {
    failure: 'Load failed ({status})',
  });
  const shown = useLastAnswer(data);

  return {
    entries: data?.entries ?? [],
    summary: shown?.summary ?? null,
    error,
    isLoading,
    filter,
    changeFilter: (next: ActivityFilter) => {
      setFilter(next);
      setSinceMs(reckonSince(next.window));
    },
    reload,
  };
}

function reckonSince(window: ActivityWindow): number | null {
  const lengthMs = WINDOWS_MS[window];
  return lengthMs && Date.now() - lengthMs;
}

function pathOf(actor: string, sinceMs: number | null): string {
  const query = new URLSearchParams({
    ...(actor && { actor }),
    ...(sinceMs !== null && { since: new Date(sinceMs).toISOString() }),
    limit: '500',
  });
  return `/api/agent-activity/list?${query}`;
}
