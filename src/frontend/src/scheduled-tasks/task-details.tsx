/*
 * Shows the description, the address of the exposed output and the recent runs of an opened task.
 * The runs come from the task's own path and are asked for again at intervals, so a run that ends
 * meanwhile appears by itself.
 */
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { ShowMore } from '#lib/ui/show-more.js';
import type { PublicScheduledTask, TaskAnswer } from '#shared/plans/scheduled-tasks.js';
import { ExposedOutputUrl } from './exposed-output-url.js';
import { TaskRunRow } from './task-run-row.js';
import { RUNS_POLL_MS, taskPath } from './use-scheduled-tasks.js';

const SHOWN_RUNS = 5;

export function TaskDetails({ task }: { task: PublicScheduledTask }) {
  // "Show more" sets this to the number of runs at that moment: with 12 runs it goes from 5 to 12.
  const [shown, setShown] = useState(SHOWN_RUNS);
  const { data, isLoading } = useAnswer<TaskAnswer>(taskPath(task), { everyMs: RUNS_POLL_MS });
  // Must come newest first, as the row at index 0 is treated as the newest. Rows are keyed by run
  // id, so one the user opened stays open when another is put in front.
  const runs = data?.task.runHistory ?? [];
  return (
    <div className="flex flex-col gap-4 text-sm">
      {task.description && (
        <p className="max-w-2xl whitespace-pre-wrap break-words text-ink-soft">{task.description}</p>
      )}
      {task.exposeHttp && <ExposedOutputUrl task={task} />}
      <section>
        <h3 className="mb-2 font-medium">Recent runs</h3>
        {runs.length === 0 && !isLoading && <p className="text-ink-faint">No runs yet.</p>}
        <ul className="flex flex-col gap-2">
          {runs.slice(0, shown).map((run, index) => (
            <TaskRunRow key={run.runId} task={task} run={run} isNewest={index === 0} />
          ))}
        </ul>
        <ShowMore
          shown={Math.min(shown, runs.length)}
          total={runs.length}
          onMore={() => setShown(runs.length)}
        />
      </section>
    </div>
  );
}
