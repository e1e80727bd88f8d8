import { useState } from 'react';
import { reloadAnswers, useAnswer, useFirstLoad } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import type { ExecutionSwitch, PublicScheduledTask, TaskList } from '#shared/plans/scheduled-tasks.js';

export const TASKS_PATH = '/api/scheduled-tasks';
/** Tasks also run while the user looks at them. */
export const RUNS_POLL_MS = 15_000;
export const EXECUTION_PATH = '/api/scheduled-tasks-execution';

export function taskPath({ id }: Pick<PublicScheduledTask, 'id'>, rest = ''): string {
  return `${TASKS_PATH}/${encodeURIComponent(id)}${rest}`;
}

export type TaskChanges = Pick<ReturnType<typeof useScheduledTasks>, 'change' | 'isRunning' | 'tellFailure'>;

export function useScheduledTasks() {
  const { data, error, isLoading, reload } = useAnswer<TaskList>(TASKS_PATH, { everyMs: RUNS_POLL_MS });
  const { data: execution, isLoading: isExecutionLoading } = useAnswer<ExecutionSwitch>(EXECUTION_PATH);
  const isSwitchAwaited = useFirstLoad(isExecutionLoading);
  const [failure, setFailure] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setFailure);

  return {
    /** Null until they are known. */
    tasks: data?.tasks ?? null,
    isLoading: isLoading || isSwitchAwaited,
    loadError: error,
    reload,
    /** Why the last change was not made. */
    failure,
    // What cannot be read counts as off.
    isExecutionOn: execution?.enabled === true,
    isRunning,
    tellFailure: setFailure,
    /** Then loads the list, the switch and the history of each task that is open. */
    change: (failure: string, work: () => Promise<unknown>, name: string) =>
      attempt(failure, () => work().finally(() => reloadAnswers(TASKS_PATH)), name),
  };
}
