/*
 * Shows one run as a row with status, time, duration and trigger, and below it what the run has
 * left: error, logs, files or a preview of its output. Being the newest run decides what starts
 * open and whether the preview is shown beside the files. The row keeps its own open state, and
 * its details are mounted only while it is open.
 */
import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import { LogLines } from '#lib/ui/log-lines.js';
import { formatMoment } from '#lib/words/format-times.js';
import type { PublicScheduledTask, TaskLogEntry, TaskRunEntry } from '#shared/plans/scheduled-tasks.js';
import { TaskOutputViewer } from './task-output-viewer.js';
import { TaskResult } from './task-result.js';

/**
 * One entry for each status a run can have; a further status needs its colour here.
 */
const STATUS_TONES = { success: 'text-good', timeout: 'text-sun', error: 'text-bad' };
/**
 * Levels without an entry have no tone, and their lines are drawn plainly.
 */
const LOG_TONES: Partial<Record<TaskLogEntry['level'], 'bad' | 'warning'>> = {
  error: 'bad',
  warn: 'warning',
};

type TaskRunProps = { task: PublicScheduledTask; run: TaskRunEntry; isNewest: boolean };

/** The newest run is open: its result is what the task is there for. */
export function TaskRunRow({ task, run, isNewest }: TaskRunProps) {
  // Read once, when the row appears. When a newer run arrives, this row stays open although
  // `isNewest` turns false, and a row the user closed stays closed.
  const [isOpen, setIsOpen] = useState(isNewest);
  const fileCount = run.outputFiles.length;
  return (
    <li className="rounded-md border border-line">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="flex w-full flex-wrap items-center gap-x-3 gap-y-1 rounded-md px-3 py-2 text-left text-ink-faint hover:bg-raised"
      >
        <ChevronRight
          aria-hidden
          className={classNames('size-3.5 transition-transform', isOpen && 'rotate-90')}
        />
        <span className={classNames('font-medium', STATUS_TONES[run.status])}>{run.status}</span>
        <span className="text-ink-soft">{formatMoment(run.startedAt)}</span>
        <span className="tabular-nums">{run.durationMs}ms</span>
        <span>({run.triggeredBy})</span>
        {fileCount > 0 && <span>{`${fileCount} ${fileCount === 1 ? 'file' : 'files'}`}</span>}
      </button>
      {isOpen && <RunDetails task={task} run={run} isNewest={isNewest} />}
    </li>
  );
}

function RunDetails({ task, run, isNewest }: TaskRunProps) {
  const { error, logs, outputFiles, outputPreview } = run;
  // The level is written into the text, so a level without a tone can be told apart as well: level
  // "log" with "Hello" becomes "[log] Hello".
  const lines = logs.map(({ level, text }) => ({ text: `[${level}] ${text}`, tone: LOG_TONES[level] }));
  // True only if none of the four parts has anything to show; empty texts count as nothing. It has
  // to cover each part drawn below, or the closing sentence would stand beside real output.
  const isSilent = !error && logs.length === 0 && outputFiles.length === 0 && !outputPreview;
  // With files, the newest run shows them without the preview, and an older run shows both.
  // Without files the preview appears for any run that has one.
  return (
    <div className="flex flex-col gap-3 border-line border-t p-3">
      {error && (
        <pre className="overflow-x-auto whitespace-pre-wrap break-words rounded-md border border-bad/40 bg-bad/5 px-3 py-2 font-mono text-bad text-xs [font-variant-ligatures:none]">
          {error}
        </pre>
      )}
      {logs.length > 0 && (
        <details>
          <summary className="cursor-pointer text-ink-soft text-xs">Logs ({logs.length})</summary>
          <div className="mt-2">
            <LogLines label="Logs" lines={lines} />
          </div>
        </details>
      )}
      {outputFiles.length > 0 && (
        <details open={isNewest}>
          <summary className="cursor-pointer text-ink-soft text-xs">
            Output files ({outputFiles.length})
          </summary>
          <ul className="mt-2 flex flex-col gap-2">
            {outputFiles.map((file, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: one file may be written several times
              <TaskOutputViewer key={index} task={task} file={file} startsOpen={isNewest && index === 0} />
            ))}
          </ul>
        </details>
      )}
      {/* Later runs mostly write the same files anew, and this is what is left of an older one. */}
      {(outputFiles.length === 0 || !isNewest) && outputPreview && <TaskResult text={outputPreview} />}
      {isSilent && <p className="text-ink-faint">This run has left nothing.</p>}
    </div>
  );
}
