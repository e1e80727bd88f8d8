/*
 * Shows the memory statistics as a card of four figures, with a row of badges for the sources
 * beneath when there are any. Totals are written with the separators of the reader's locale, and
 * both ends of the time range go through toDay.
 */
import { Badge } from '#lib/ui/badge.js';
import { Card } from '#lib/ui/card.js';
import { Counts } from '#lib/ui/counts.js';
import { folderDisplayName } from '#lib/words/source-names.js';
import type { MemoryStats } from '#shared/memory/memory-stats.js';
import { dayOf } from '#shared/values/local-day.js';

export function MemoryOverview({ stats }: { stats: MemoryStats }) {
  const { liveEntries, uniqueTags, sources, timeRange } = stats;
  return (
    <Card title="Memory Archive Overview">
      <Counts
        counts={[
          { label: 'Total Entries', value: liveEntries.toLocaleString() },
          { label: 'Unique Tags', value: uniqueTags.toLocaleString() },
          { label: 'Data Sources', value: String(sources.length) },
          { label: 'Time Range', value: `${toDay(timeRange.start)} → ${toDay(timeRange.end)}` },
        ]}
      />
      {sources.length > 0 && (
        <div className="mt-3 flex flex-wrap items-center gap-1.5">
          <span className="mr-1 text-ink-faint text-xs">Data Sources:</span>
          {sources.map((source) => (
            <Badge key={source}>{folderDisplayName(source)}</Badge>
          ))}
        </div>
      )}
    </Card>
  );
}

/** "Unknown" stays as it is. */
function toDay(time: string): string {
  // A falsy result of dayOf falls back to the text as it came, so a time that gives no day does
  // not leave a gap beside the arrow.
  return dayOf(time) || time;
}
