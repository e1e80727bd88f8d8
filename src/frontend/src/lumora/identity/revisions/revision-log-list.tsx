/*
 * Shows the log of revisions as one section per day, or a failure, a loading notice or an empty
 * notice in its place. The props decide which: a failure is looked at first, then a missing log,
 * then a log without entries. Only a log with entries reaches the grouping, which sorts them into
 * days before they are drawn. The same `reload` serves the retry after a failure, the button of
 * the empty state and the one above the list.
 */
import { History } from 'lucide-react';
import { RowList } from '#lib/ui/list/row-list.js';
import { RefreshButton } from '#lib/ui/refresh-button.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { formatDay } from '#lib/words/format-times.js';
import type { KeystoneRevisionEntry, KeystoneRevisions } from '#shared/lumora/lumora-identity.js';
import { localDay } from '#shared/values/local-day.js';
import { TabPurpose } from '../notes/tab-purpose.js';
import { RevisionLogEntry } from './revision-log-entry.js';

type RevisionLogListProps = {
  /** Null until it is loaded. */
  log: KeystoneRevisions | null;
  /**
   * A text here hides the log, even one that is loaded.
   */
  error: string | null;
  reload: () => Promise<void>;
};

/** How Lumora's view of herself has changed, day by day. */
export function RevisionLogList({ log, error, reload }: RevisionLogListProps) {
  // An empty log in place of a failure would say that nothing has ever changed.
  if (error) return <ErrorState title="The revisions could not be loaded" message={error} onRetry={reload} />;
  if (!log) return <LoadingState label="Loading revision log..." />;
  // Empty is not the same as null: the answer is known here, so the user is offered another look
  // instead of a wait.
  if (log.entries.length === 0) {
    return (
      <EmptyState
        icon={<History />}
        title="No revisions yet."
        hint="Lumora reviews older keystones during the nightly Dream Cycle and decides whether to reaffirm them, refine the wording, supersede them with new framing, retire them as no longer load-bearing, or merge overlapping ones into unified observations. Each action lands here as a record of how the identity has changed over time."
        action={<RefreshButton label="Check again" onClick={reload} />}
      />
    );
  }
  return (
    <div className="flex flex-col gap-6">
      <div className="flex items-start justify-between gap-6">
        <TabPurpose lead="How what Lumora holds true has changed, and why.">
          Chronological log of how Lumora has revised its own identity. {log.total} entries. Each entry shows
          what changed, why Lumora made the change, and (where applicable) the previous wording — preserved so
          the lineage stays browsable. Anything that feels wrong can be reversed manually from the Keystones
          tab.
        </TabPurpose>
        <RefreshButton busyLabel="Refreshing…" onClick={reload} />
      </div>
      {groupByDay(log.entries).map(([day, entries]) => (
        <section key={day}>
          <h2 className="mb-2 font-semibold text-ink-faint text-xs uppercase tracking-wide">
            {formatDay(day)}
          </h2>
          <RowList label={day}>
            {entries.map((entry, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: entries have no id, and several are written at once
              <RevisionLogEntry key={index} entry={entry} />
            ))}
          </RowList>
        </section>
      ))}
    </div>
  );
}

/** Latest first. The day is the user's, like the times beside the entries. */
function groupByDay(entries: KeystoneRevisionEntry[]): [day: string, KeystoneRevisionEntry[]][] {
  const days = new Map<string, KeystoneRevisionEntry[]>();
  for (const entry of entries) {
    // `Date.parse` gives NaN for a text that it cannot read. Such entries share one group,
    // 'unknown', and never reach `localDay`.
    const day = Number.isNaN(Date.parse(entry.appliedAt)) ? 'unknown' : localDay(entry.appliedAt);
    // Within a day the entries keep the order that they have in the log. Only the days are sorted
    // afterwards.
    days.set(day, [...(days.get(day) ?? []), entry]);
  }
  // Compared as text, so latest first holds as long as the text order of the days is their order
  // in time. Equal days need no case, since the keys of a map are unique.
  return [...days].sort(([a], [b]) => (a < b ? 1 : -1));
}
