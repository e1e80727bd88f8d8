/*
 * Lists the jobs as rows that fold, with notices for an error, for loading and for an empty list,
 * and the console beneath. Jobs, logs and actions come in through the props; the card itself keeps
 * only which rows are open and which current job it saw last. Each row gets its log by the id of
 * its job, and its clicks go back with that id.
 */
import { useState } from 'react';
import { Card } from '../../lib/ui/card.js';
import { RowList } from '../../lib/ui/list/row-list.js';
import { Notice } from '../../lib/ui/notice.js';
import { LoadingState } from '../../lib/ui/states.js';
import { JobConsole } from './job-console.js';
import { JobRow } from './job-row.js';
import type { Jobs } from './use-jobs.js';

/** What runs now and what has run since the start, with all that it writes. */
export function JobsCard({ jobs: { jobs, total, error, current, logs, act, consoleLines } }: { jobs: Jobs }) {
  const [openIds, setOpenIds] = useState<ReadonlySet<string>>(new Set());
  const [lastCurrentId, setLastCurrentId] = useState<string | null>(null);
  // What begins its work opens by itself, once: the user may close it again. The one before closes, as dozens may follow
  // each other.
  if (current && current.id !== lastCurrentId) {
    // Makes the condition false on the next pass; without it, setting state while rendering would
    // go on without end.
    setLastCurrentId(current.id);
    // With a and b open, a the last current job and c beginning, a is dropped and c added, which
    // leaves b and c open.
    setOpenIds(new Set([...openIds].filter((id) => id !== lastCurrentId)).add(current.id));
  }

  const toggle = (id: string) => {
    const next = new Set(openIds);
    // delete returns false when the id was not in the set, which means that the row was closed and
    // has to open.
    if (!next.delete(id)) next.add(id);
    setOpenIds(next);
  };

  return (
    <Card title="Jobs" description="What runs now, and what has run since Kestrelbay was started.">
      <div className="flex flex-col gap-4">
        {error && <Notice tone="bad">The jobs may have moved on since. {error}</Notice>}
        {!jobs && !error && <LoadingState />}
        {jobs?.length === 0 && (
          <p className="text-ink-faint text-sm">
            <strong className="font-medium text-ink-soft">Nothing is running.</strong> Jobs show here while
            they work: at night, after an import, or when you start one above.
          </p>
        )}
        {jobs && jobs.length > 0 && (
          <RowList label="Jobs">
            {jobs.map((job) => (
              <JobRow
                key={job.id}
                job={job}
                streamed={logs[job.id]}
                isOpen={openIds.has(job.id)}
                onToggle={() => toggle(job.id)}
                onAct={(action) => act(job.id, action)}
              />
            ))}
          </RowList>
        )}
        {jobs && total > jobs.length && (
          <p className="text-ink-faint text-xs">
            {jobs.length} of {total} jobs. All that have ended are in the history below.
          </p>
        )}
        <JobConsole lines={consoleLines} />
      </div>
    </Card>
  );
}
