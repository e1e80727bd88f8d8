import type { ActivitySummary } from '#shared/agents/agent-activity.js';

/** Tells of the whole log, whatever the filters let through. */
export function ActivitySummaryLine({ summary }: { summary: ActivitySummary }) {
  const actors = Object.entries(summary.byActorLast24h).map(([actor, count]) => `${actor}: ${count}`);
  return (
    <p role="status" className="text-ink-soft text-sm tabular-nums">
      {summary.total} total entries · {summary.last24hCount} in the last 24h
      {actors.length > 0 && ` — ${actors.join(' · ')}`}
    </p>
  );
}
