import { useState } from 'react';
import type { JobHistoryAnswer, JobHistoryEntry } from '../../../../shared/jobs.js';
import { Card } from '../../lib/ui/card.js';
import { RelativeTime } from '../../lib/ui/relative-time.js';
import { ShowMore } from '../../lib/ui/show-more.js';
import { type Column, Table } from '../../lib/ui/table.js';
import { useAnswer } from '../../lib/use-answer.js';
import { nameJobType } from './job-names.js';
import { JobStatusBadge } from './job-status-badge.js';
import { formatDuration } from './job-times.js';

const PAGE_SIZE = 8;

const COLUMNS: Column<JobHistoryEntry>[] = [
  {
    title: 'Job',
    cell: ({ type, error, lastLog }) => (
      <>
        <span className="font-medium">{nameJobType(type)}</span>
        <span className={`line-clamp-2 break-words text-xs ${error ? 'text-bad' : 'text-ink-faint'}`}>
          {error ?? lastLog}
        </span>
      </>
    ),
  },
  { title: 'Status', cell: ({ status }) => <JobStatusBadge status={status} /> },
  {
    title: 'Ended',
    cell: ({ finishedAt }) => (
      <span className="whitespace-nowrap text-ink-soft">
        <RelativeTime time={finishedAt} />
      </span>
    ),
  },
  { title: 'Took', isNumber: true, cell: ({ durationMs }) => formatDuration(durationMs) },
];

export function JobHistory() {
  const { data, error } = useAnswer<JobHistoryAnswer>('/api/jobs/history?days=7');
  const [shown, setShown] = useState(PAGE_SIZE);
  const entries = data?.entries ?? [];
  return (
    <Card title="History" description="Jobs that have ended in the last 7 days.">
      {error && !data && <p className="text-bad text-sm">{error}</p>}
      {data && entries.length === 0 && <p className="text-ink-faint">Nothing has run in the last 7 days.</p>}
      {entries.length > 0 && (
        <>
          <Table label="History" columns={COLUMNS} rows={entries.slice(0, shown)} rowKey={({ id }) => id} />
          <ShowMore
            shown={Math.min(shown, entries.length)}
            total={entries.length}
            onMore={() => setShown(shown + 3 * PAGE_SIZE)}
          />
        </>
      )}
    </Card>
  );
}
