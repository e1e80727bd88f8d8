/*
 * Shows one job as a row that folds: its name, status, a remark and the elapsed time in the
 * summary, a progress bar below, and the log with its buttons inside. The lines come from the
 * stream where there is one, and otherwise from an answer that is asked for only when needed.
 * Whether the row is open, and what a button sets off, is left to the parent.
 */
import { Pause, Play, Square } from 'lucide-react';
import { useState } from 'react';
import { hasEnded, type JobDetail, type ListedJob } from '../../../../shared/jobs.js';
import { Button } from '../../lib/ui/button.js';
import { FoldingRow } from '../../lib/ui/list/folding-row.js';
import { LogLines } from '../../lib/ui/log-lines.js';
import { ProgressBar } from '../../lib/ui/progress-bar.js';
import { useAnswer } from '../../lib/use-answer.js';
import { findPhase, isAtWork } from './arrange-jobs.js';
import { ElapsedTime } from './elapsed-time.js';
import type { JobLine } from './job-lines.js';
import { describeStatus, isPausable, nameJobType } from './job-names.js';
import { JobStatusBadge } from './job-status-badge.js';
import { toLogLine } from './to-log-line.js';

type JobRowProps = {
  job: ListedJob;
  /** What it has written since somebody listens; the lines of other jobs are asked for when their row is opened. */
  streamed: readonly JobLine[] | undefined;
  isOpen: boolean;
  onToggle: () => void;
  onAct: (action: 'pause' | 'resume' | 'cancel') => void;
};

export function JobRow({ job, streamed, isOpen, onToggle, onAct }: JobRowProps) {
  const { id, type, status, progress, createdAt } = job;
  const [wasOpened, setWasOpened] = useState(isOpen);
  // Set while rendering, and only once. The flag never goes back to false, so closing the row does
  // not withdraw the request for its lines.
  if (isOpen && !wasOpened) setWasOpened(true);
  // The tone is not enough here, since a job that is still cancelling has the tone bad too.
  const hasFailed = describeStatus(status).tone === 'bad' && hasEnded(job);
  // A failed job is asked for even while its row is closed or its lines are streamed, because the
  // error in the summary comes from this answer alone.
  const isAsked = hasFailed || (wasOpened && !streamed);
  const { data } = useAnswer<JobDetail>(isAsked ? `/api/jobs/${encodeURIComponent(id)}` : null);
  // An empty streamed list still wins over the answer; only undefined falls through to the loaded
  // log, and then to no lines.
  const lines: readonly JobLine[] = streamed ?? data?.job.logs ?? [];
  // A job at work tells its phase and a failed one its error, once the answer is there. The rest
  // have no remark.
  const remark = isAtWork(job) ? findPhase(lines) : hasFailed ? data?.job.error : null;
  const name = nameJobType(type);

  return (
    <FoldingRow
      isOpen={isOpen}
      onToggle={onToggle}
      summary={
        <>
          <span className="shrink-0 font-medium">{name}</span>
          <JobStatusBadge status={status} />
          <span title={remark ?? undefined} className="min-w-0 flex-1 truncate text-ink-faint text-sm italic">
            {remark}
          </span>
          <span className="shrink-0 text-ink-faint text-xs tabular-nums">
            <ElapsedTime since={createdAt} until={hasEnded(job) ? (lines.at(-1)?.ts ?? null) : 'now'} />
          </span>
        </>
      }
      below={
        <div className="px-3 pb-2.5 pl-9">
          <ProgressBar
            label={`Progress of ${name}`}
            percent={status === 'completed' ? 100 : progress}
            tone={toneOf(job)}
          />
        </div>
      }
    >
      <LogLines label={`Log of ${name}`} lines={lines.map(toLogLine)} emptyText="No log entries yet…" />
      {isAtWork(job) && (
        <div className="mt-3 flex gap-2">
          {isPausable(job) &&
            (status === 'paused' ? (
              <Button size="small" onClick={() => onAct('resume')}>
                <Play /> Resume
              </Button>
            ) : (
              <Button size="small" onClick={() => onAct('pause')}>
                <Pause /> Pause
              </Button>
            ))}
          <Button look="danger" size="small" onClick={() => onAct('cancel')}>
            <Square /> Cancel
          </Button>
        </div>
      )}
    </FoldingRow>
  );
}

function toneOf(job: ListedJob) {
  if (isAtWork(job)) return 'info';
  return job.status === 'failed' || job.status === 'cancelled' ? 'faint' : 'good';
}
