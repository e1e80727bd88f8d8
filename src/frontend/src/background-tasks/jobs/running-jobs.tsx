import { useState } from 'react';
import { RowList } from '#lib/ui/list/row-list.js';
import { RunningJob } from './running-job.js';
import type { Jobs } from './use-jobs.js';

const SHOWN_COUNT = 10;

/** What is at work now, in sight above everything else until it is done. */
export function RunningJobs({ jobs: { running, current, logs, act } }: { jobs: Jobs }) {
  const [openIds, setOpenIds] = useState<ReadonlySet<string>>(new Set());
  const [lastCurrentId, setLastCurrentId] = useState<string | null>(null);
  // What begins its work opens by itself, once: the user may close it again. The one before closes, as dozens may follow
  // each other.
  if (current && current.id !== lastCurrentId) {
    setLastCurrentId(current.id);
    setOpenIds(new Set([...openIds].filter((id) => id !== lastCurrentId)).add(current.id));
  }
  if (running.length === 0) return null;

  const toggle = (id: string) => {
    const next = new Set(openIds);
    if (!next.delete(id)) next.add(id);
    setOpenIds(next);
  };
  return (
    <RowList label="At work now">
      {running.slice(0, SHOWN_COUNT).map((job) => (
        <RunningJob
          key={job.id}
          job={job}
          streamed={logs[job.id]}
          isOpen={openIds.has(job.id)}
          onToggle={() => toggle(job.id)}
          onAct={(action) => act(job.id, action)}
        />
      ))}
      {running.length > SHOWN_COUNT && (
        <li className="px-5 py-2.5 text-ink-faint text-sm">
          {running.length - SHOWN_COUNT} more wait for their turn.
        </li>
      )}
    </RowList>
  );
}
