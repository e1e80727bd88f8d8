import { useState } from 'react';
import type { ExecutionSwitch, PublicScheduledTask, TaskList } from '../../../shared/scheduled-tasks.js';
import { errorMessage } from '../../../shared/unknown-values.js';
import { reloadAnswers, useAnswer } from '../lib/use-answer.js';

export const TASKS_PATH = '/api/scheduled-tasks';
/** Tasks also run while the user looks at them. */
export const RUNS_POLL_MS = 15_000;
const EXECUTION_PATH = '/api/scheduled-tasks-execution';

export function taskPath({ id }: Pick<PublicScheduledTask, 'id'>, rest = ''): string {
  return `${TASKS_PATH}/${encodeURIComponent(id)}${rest}`;
}

/** Does something to the tasks, and tells what went wrong until something else goes well. */
export type ChangeTasks = (change: () => Promise<unknown>) => Promise<void>;

export function useScheduledTasks() {
  const { data, error: loadError, isLoading } = useAnswer<TaskList>(TASKS_PATH, { everyMs: RUNS_POLL_MS });
  const { data: execution, isLoading: isExecutionLoading } = useAnswer<ExecutionSwitch>(EXECUTION_PATH);
  const [failure, setFailure] = useState<string | null>(null);

  const changeTasks: ChangeTasks = async (change) => {
    try {
      await change();
      setFailure(null);
    } catch (error) {
      setFailure(errorMessage(error));
    }
    // The list, the switch and the history of each task that is open.
    await reloadAnswers(TASKS_PATH);
  };

  return {
    tasks: data?.tasks ?? [],
    isLoading,
    error: failure ?? loadError,
    // What cannot be read counts as off.
    isExecutionOn: execution?.enabled === true,
    isExecutionLoading,
    changeTasks,
  };
}
