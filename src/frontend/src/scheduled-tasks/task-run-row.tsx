import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import type { PublicScheduledTask, TaskLogEntry, TaskRunEntry } from '../../../shared/scheduled-tasks.js';
import { classNames } from '../lib/class-names.js';
import { formatMoment } from '../lib/format-times.js';
import { LogLines } from '../lib/ui/log-lines.js';
import { TaskOutputViewer } from './task-output-viewer.js';

const STATUS_TONES = { success: 'text-good', timeout: 'text-sun', error: 'text-bad' };
const LOG_TONES: Partial<Record<TaskLogEntry['level'], 'bad' | 'warning'>> = {
  error: 'bad',
  warn: 'warning',
};
const TEXT_BOX =
  'overflow-x-auto whitespace-pre-wrap break-words rounded-md border border-line bg-ground px-3 py-2 font-mono text-xs [font-variant-ligatures:none]';

type TaskRunProps = { task: PublicScheduledTask; run: TaskRunEntry; isNewest: boolean };

export function TaskRunRow({ task, run, isNewest }: TaskRunProps) {
  const [isOpen, setIsOpen] = useState(false);
  const fileCount = run.outputFiles.length;
  return (
    <li className="rounded-md border border-line">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="flex w-full flex-wrap items-center gap-x-3 gap-y-1 rounded-md px-3 py-2 text-left text-ink-faint text-xs hover:bg-raised"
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
  const lines = logs.map(({ level, text }) => ({ text: `[${level}] ${text}`, tone: LOG_TONES[level] }));
  const isSilent = !error && logs.length === 0 && outputFiles.length === 0 && !outputPreview;
  return (
    <div className="flex flex-col gap-3 border-line border-t p-3">
      {error && <pre className={classNames(TEXT_BOX, 'text-bad')}>{error}</pre>}
      {logs.length > 0 && (
        <details>
          <summary className="mb-2 cursor-pointer text-ink-soft text-xs">Logs ({logs.length})</summary>
          <LogLines label="Logs" lines={lines} />
        </details>
      )}
      {outputFiles.length > 0 && (
        <details>
          <summary className="mb-2 cursor-pointer text-ink-soft text-xs">
            Output files ({outputFiles.length})
          </summary>
          <ul className="flex flex-col gap-2">
            {outputFiles.map((file, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: one file may be written several times
              <TaskOutputViewer key={index} task={task} file={file} />
            ))}
          </ul>
        </details>
      )}
      {/* Later runs mostly write the same files anew, and this is what is left of an older one. */}
      {(outputFiles.length === 0 || !isNewest) && outputPreview && (
        <div>
          {outputFiles.length > 0 && <p className="mb-1.5 text-ink-faint text-xs">Its output began so:</p>}
          <pre className={classNames(TEXT_BOX, 'text-ink-soft')}>{outputPreview}</pre>
        </div>
      )}
      {isSilent && <p className="text-ink-faint text-xs">This run has left nothing.</p>}
    </div>
  );
}
