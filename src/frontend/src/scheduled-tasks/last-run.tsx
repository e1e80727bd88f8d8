import type { PublicScheduledTask } from '#shared/plans/scheduled-tasks.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { TaskResult } from './task-result.js';

const MAX_PREVIEW_LENGTH = 240;

/** What the task is for, and what came of its last run. */
export function LastRun({ task, onOpen }: { task: PublicScheduledTask; onOpen: () => void }) {
  const { lastRunError, lastRunOutputPreview, description } = task;
  if (!description && !lastRunError && !lastRunOutputPreview) return null;
  return (
    <div className="flex flex-col gap-2 pr-4 pb-4 pl-11 text-sm">
      {description && <p className="line-clamp-3 break-words text-ink-soft">{description}</p>}
      {lastRunError && <p className="line-clamp-2 break-words text-bad">{lastRunError}</p>}
      {lastRunOutputPreview && (
        <div className="relative rounded-md hover:bg-raised/50">
          <p className="mb-1 text-ink-faint text-xs">Latest:</p>
          <div className="fades-below max-h-28 overflow-hidden text-ink-soft">
            <TaskResult text={shortenText(lastRunOutputPreview, MAX_PREVIEW_LENGTH)} />
          </div>
          <button
            type="button"
            aria-label={`Latest output of ${task.name}`}
            title="Click to expand full output history"
            onClick={onOpen}
            className="absolute inset-0 rounded-md"
          />
        </div>
      )}
    </div>
  );
}
