import type { MemoryStats } from '../../../shared/memory-stats.js';
import { Badge } from '../lib/ui/badge.js';
import { Card } from '../lib/ui/card.js';
import { Stat } from '../lib/ui/stat.js';

export function MemoryOverview({ stats }: { stats: MemoryStats }) {
  const { totalEntries, uniqueTags, sources, timeRange } = stats;
  return (
    <Card title="Memory Archive Overview">
      <div className="grid grid-cols-[repeat(3,1fr)_2fr] gap-3">
        <Stat label="Total Entries" value={totalEntries.toLocaleString()} />
        <Stat label="Unique Tags" value={uniqueTags.toLocaleString()} />
        <Stat label="Data Sources" value={String(sources.length)} />
        <div className="rounded-lg border border-line bg-panel px-4 py-3">
          <p className="text-ink-faint text-xs">Time Range</p>
          <p className="mt-1 whitespace-nowrap font-medium text-sm tabular-nums leading-7">
            {toDay(timeRange.start)} → {toDay(timeRange.end)}
          </p>
        </div>
      </div>
      {sources.length > 0 && (
        <div className="mt-4 flex flex-wrap items-center gap-1.5">
          <span className="mr-1 text-ink-faint text-xs">Data Sources:</span>
          {sources.map((source) => (
            <Badge key={source}>{source}</Badge>
          ))}
        </div>
      )}
    </Card>
  );
}

/** "Unknown" stays as it is. */
function toDay(time: string): string {
  return time.split('T')[0]!;
}
