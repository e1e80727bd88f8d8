/*
 * Shows one job as a row that folds, with its phase in the summary, the meaning of that phase
 * under the progress bar, and the log tucked away in a further fold. The phase is read from the
 * same lines that the log shows, so it is known only once lines are streamed or loaded. The row
 * keeps no state of its own: the parent holds whether it is open and carries out the actions.
 */
import { Pause, Play, Square } from 'lucide-react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { FoldingRow } from '#lib/ui/list/folding-row.js';
import { LogLines } from '#lib/ui/log-lines.js';
import { ProgressBar } from '#lib/ui/progress-bar.js';
import { nameJobType } from '#shared/jobs/job-names.js';
import type { JobDetail, ListedJob } from '#shared/jobs/jobs.js';
import { ElapsedTime } from './elapsed-time.js';
import { findPhase, isAtWork } from './find-phase.js';
import type { JobLine } from './job-lines.js';
import { JobStatusBadge } from './job-status-badge.js';
import { toLogLine } from './to-log-line.js';

/** Jobs that look between their steps whether they are to wait. */
const PAUSABLE: ReadonlySet<string> = new Set([
  'consolidation-dryrun',
  'consolidation-write',
  'embed-index',
  'dream-cycle',
]);

type RunningJobProps = {
  job: ListedJob;
  /** What it has written since somebody listens; the lines of other jobs are asked for when their row is opened. */
  streamed: readonly JobLine[] | undefined;
  /**
   * Also decides whether the log is asked for, when nothing is streamed.
   */
  isOpen: boolean;
  onToggle: () => void;
  /**
   * Pause and resume are offered just for the types in PAUSABLE, cancel for whatever job is at
   * work.
   */
  onAct: (action: 'pause' | 'resume' | 'cancel') => void;
};

export function RunningJob({ job, streamed, isOpen, onToggle, onAct }: RunningJobProps) {
  const { id, type, status, progress, createdAt } = job;
  // A null address asks for nothing. As soon as lines are streamed the address becomes null, so a
  // job that is listened to is not loaded as well.
  const { data } = useAnswer<JobDetail>(isOpen && !streamed ? `/api/jobs/${encodeURIComponent(id)}` : null);
  // Streamed lines win even when there are none yet, as an empty list is not undefined. The last
  // fallback keeps findPhase and the log from meeting undefined before the answer is there.
  const lines: readonly JobLine[] = streamed ?? data?.job.logs ?? [];
  // Can be missing, which is why its text and meaning are read with care below.
  const phase = findPhase(lines);
  const name = nameJobType(type);
  // Chooses between Resume and Pause, and also what the bar gets at a progress of 0: a paused job
  // shows 0 percent, while one that is not paused passes undefined, so no figure is claimed before
  // there is one.
  const isPaused = status === 'paused';

  return (
    <FoldingRow
      isOpen={isOpen}
      onToggle={onToggle}
      summary={
        <>
          <span className="shrink-0 font-medium">{name}</span>
          <JobStatusBadge status={status} />
          <span title={phase?.text} className="min-w-0 flex-1 truncate text-ink-faint text-sm italic">
            {phase?.text}
          </span>
          <span className="shrink-0 text-ink-faint text-xs tabular-nums">
            <ElapsedTime since={createdAt} />
          </span>
        </>
      }
      actions={
        isAtWork(job) && (
          <>
            {PAUSABLE.has(type) && (
              <Button size="small" onClick={() => onAct(isPaused ? 'resume' : 'pause')}>
                {isPaused ? <Play /> : <Pause />}
                {isPaused ? 'Resume' : 'Pause'}
              </Button>
            )}
            <Button size="small" onClick={() => onAct('cancel')}>
              <Square className="size-3! fill-current" /> Cancel
            </Button>
          </>
        )
      }
      below={
        <div className="flex flex-col gap-2 pr-3 pb-3 pl-9">
          <ProgressBar
            label={`Progress of ${name}`}
            percent={progress || (isPaused ? 0 : undefined)}
            tone="info"
          />
          {phase?.meaning && <p className="text-ink-soft text-sm">{phase.meaning}</p>}
        </div>
      }
    >
      {lines.length === 0 ? (
        <p className="text-ink-faint text-sm italic">No log entries yet…</p>
      ) : (
        // For those who want to know more than the phase.
        <details className="text-sm">
          <summary className="cursor-pointer text-ink-faint hover:text-ink">Each step</summary>
          {/* It stands above the rest of the screen, which stays in sight. */}
          <div className="mt-2 [&_[role=log]]:max-h-32">
            <LogLines label={`Log of ${name}`} lines={lines.map(toLogLine)} />
          </div>
        </details>
      )}
    </FoldingRow>
  );
}
